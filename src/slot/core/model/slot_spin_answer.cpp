// How a spin result reads the server's answer: a socket server's, or an HTTP server's with its shorter names.
#include <algorithm>

#include "model/game_user.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

using jsonw::Value;

namespace {

// Coins are whole numbers or decimal texts, never below 0. Null: something else, or nothing.
std::optional<uint64_t> coins(const Value& answer, const char* key) {
  const Value* v = jsonw::getValue(answer, key);
  return v && !v->IsDouble() ? jsonw::amount(v) : std::nullopt;
}

// A text without a number counts as 0. False: missing, or of another kind.
bool readCoins(const Value& answer, const char* key, uint64_t& out) {
  const std::optional<uint64_t> found = coins(answer, key);
  out = found.value_or(0);
  return found || jsonw::getString(answer, key);
}

// The player's balance must be a number.
bool readBalance(const Value& answer, uint64_t& out) {
  return coins(answer, "coin") && readCoins(answer, "coin", out);
}

}  // namespace

uint64_t SlotSpinData::sSlotIndex_ = 0;

bool SlotSpinData::init(const Value& answer) {
  if (SlotModel::getInstance()->isHttp()) return initHttpData(answer);
  return jsonw::GetInt(answer, "retcode") == 1 && initSocketData(answer);
}

bool SlotSpinData::initSocketData(const Value& answer) {
  const Value *level = jsonw::getInt(answer, "userlevel"), *xp = jsonw::getInt(answer, "userxp");
  if (!jsonw::copyDocument(answer, answer_)) return false;
  if (!readBalance(answer, coin_) || !readCoins(answer, "progressive", progressive_)) return false;
  if (!level || !xp) return false;
  GameUser& player = *GameUser::getInstance();
  userLevel_ = level->GetInt();
  levelChanged_ = userLevel_ > player.getLevel();
  if (levelChanged_) player.setLevel(userLevel_);
  userXp_ = xp->GetInt();
  player.setXp(userXp_);
  readFreeSpins();
  if (jsonw::getValue(answer, "award") && !readCoins(answer, "award", award_)) return false;
  readPays(false);
  answer_.RemoveMember("pays");
  totalPay_ = getTotalWinCoin() + award_;
  if (!readSymbols(jsonw::getArray(answer, "symbols"))) return false;
  readDices();
  uniqueIndex_ = ++sSlotIndex_;
  return true;
}

bool SlotSpinData::initHttpData(const Value& answer) {
  if (!jsonw::copyDocument(answer, answer_) || !readBalance(answer, coin_)) return false;
  const Value* kind = jsonw::getInt(answer, "kind");
  if (!kind || kind->GetInt() != SlotModel::getInstance()->getKind()) return false;
  kind_ = kind->GetInt();
  readInt(answer, "chan", chan_);
  bet_ = jsonw::GetInt(answer, "bet");
  line_ = jsonw::GetInt(answer, "line");
  version_ = jsonw::GetString(answer, "version");
  if (const Value* values = getData("progs"))
    for (const Value& value : values->GetArray())
      if (value.IsUint64()) progs_.push_back(value.GetUint64());
  std::reverse(progs_.begin(), progs_.end());  // the last figure of the screen comes first
  readInt(answer, "freegame", freeGame_);
  readInt(answer, "freekind", freeKind_);
  readFreeSpins();
  readCoins(answer, "earn", earn_);
  if (!readSymbols(getData("syms"))) return false;
  readPays(true);
  readLevelInfo();
  if (freeGame_ < 1) return true;
  if (freeIndex_ == 0) master_ = true;
  const int before = SlotModel::getInstance()->getFreeSpin();
  if (freeIndex_ >= 1 && respin_ == 0) extraFreeSpin_ = std::max(0, freeSpin_ - before);
  return true;
}

void SlotSpinData::readFreeSpins() {
  readInt(answer_, "freespin", freeSpin_);
  readInt(answer_, "freeindx", freeIndex_);
  readInt(answer_, "respin", respin_);
}

// The list goes row by row. A reel that it does not fill has empty cells at its foot.
bool SlotSpinData::readSymbols(const Value* list) {
  const SlotModel& model = *SlotModel::getInstance();
  const size_t reels = std::max(model.getReelCount(), 0), rows = std::max(model.getRowCount(), 0);
  if (!list || reels == 0) return false;
  symbols_.assign(reels, {});
  for (const Value& entry : list->GetArray()) {
    const int id = entry.IsInt() ? entry.GetInt() : -1;
    symbols_[orgSymbols_.size() % reels].push_back(id);
    orgSymbols_.push_back(id);
  }
  for (std::vector<int>& reel : symbols_) {
    const size_t own = model.getRowCount(static_cast<int>(scatters_.size()));
    if (reel.size() < rows || own < rows) reel.resize(own, -1);  // what lies below a short reel does not count
    const auto count = [&](bool (SlotModel::*role)(int) const) {
      return static_cast<int>(std::count_if(reel.begin(), reel.end(), [&](int id) { return (model.*role)(id); }));
    };
    scatters_.push_back(count(&SlotModel::isScatterSymbol));
    wilds_.push_back(count(&SlotModel::isWildSymbol));
    totalScatters_ += scatters_.back();
  }
  return true;
}

void SlotSpinData::readPays(bool http) {
  const Value* list = getData("pays");
  const bool mustAsk = !http && SlotModel::getInstance()->getFreeSpinModel().getFreeSpinRequest();
  for (rapidjson::SizeType i = 0; list && i < list->Size(); ++i) {
    const engine::RefPtr<PayData> pay = (*list)[i].IsObject() ? PayData::create(&(*list)[i]) : nullptr;
    if (!pay) continue;
    kept_.push_back(pay);
    addTotalWinCoin(pay->getPay());
    totalPay_ += pay->getPay();
    oriWin_ += http || pay->getOriPay() > 0 ? pay->getOriPay() : pay->getPay();
    if (mustAsk && pay->getFreeGame() >= 1 && freeIndex_ == 0) master_ = requestPending_ = true;
  }
  sortPayData();
}

void SlotSpinData::readLevelInfo() {
  const Value* info = jsonw::getObject(answer_, "level_info");
  if (!info) return;
  levelInfo_ = {.reward = std::max<int64_t>(0, jsonw::GetInt64(info, "reward")),
                .level = jsonw::GetInt(info, "level"),
                .xp = jsonw::GetInt(info, "xp"),
                .need_xp = jsonw::GetInt(info, "need_xp"),
                .next_xp = jsonw::GetInt(info, "next_xp"),
                .next_reward = std::max<int64_t>(0, jsonw::GetInt64(info, "next_reward"))};
  userLevel_ = levelInfo_.level;
  userXp_ = levelInfo_.xp;
  award_ = levelInfo_.reward;
  totalPay_ += award_;
  levelChanged_ = award_ > 0;
}

// Thrown in threes; a rest of one or two is dropped.
void SlotSpinData::readDices() {
  const Value* list = getData("dices");
  std::vector<uint64_t> game;
  for (rapidjson::SizeType i = 0; list && i < list->Size(); ++i) {
    game.push_back((*list)[i].IsUint64() ? (*list)[i].GetUint64() : 0);
    if (game.size() == 3) bonusGames_.push_back(std::exchange(game, {}));
  }
}
