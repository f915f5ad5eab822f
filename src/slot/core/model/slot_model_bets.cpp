// Bets, pay lines and jackpot figures of the visit. Over the socket the bets are one list; over HTTP they come in rows
// ("chans"). A machine with bet multipliers has its socket list in blocks, one entry per multiplier.
#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "model/game_user.h"
#include "slot/core/model/slot_model.h"

using jsonw::Value;

namespace {

// Whole division makes the limit: 70,000 coins allow a first total bet of 1,000, and 69 coins
// allow 0.
constexpr uint64_t kStartShare = 70;  // the first bet is at most this part of the player's coins
constexpr int kBlockKind = 30;        // its lowest bet stands at the end of the first block

bool inside(const auto& list, int index) {
  return index >= 0 && index < static_cast<int>(list.size());
}

int last(const auto& list) {
  return static_cast<int>(list.size()) - 1;
}

// A value that is not in the list gives the list's size, so callers tell found from absent with
// inside().
int indexOf(const std::vector<int>& list, int value) {
  return static_cast<int>(std::find(list.begin(), list.end(), value) - list.begin());
}

bool accepted(const Value* answer) {
  const Value* code = jsonw::getInt(answer, "retcode");
  return code && code->GetInt() == 1;
}

// Numbers of any kind, cut to whole ones.
bool readWhole(const Value& list, std::vector<int>& out) {
  // Stops at the first bad entry and leaves the earlier ones in `out`, so a caller that fills a
  // member must clear it on false. The size test comes before the cast: a double outside the range
  // of int has no defined result.
  if (!list.IsArray()) return false;
  for (const Value& number : list.GetArray()) {
    if (!number.IsNumber() || std::fabs(number.GetDouble()) >= 0x1p31) return false;
    out.push_back(static_cast<int>(number.GetDouble()));
  }
  return true;
}

bool readRows(const Value* list, SlotModel::Strips& out) {
  if (!list) return false;
  for (const Value& row : list->GetArray())
    if (!readWhole(row, out.emplace_back())) return false;
  return true;
}

// The jackpots; the last figure of the screen comes first.
std::vector<uint64_t> readFigures(const Value* answer) {
  std::vector<uint64_t> figures;
  // Each figure goes in at the front, which turns the order round: 10, 20, 30 becomes 30, 20, 10.
  // Entries that are negative or have a fraction are skipped.
  if (const Value* values = jsonw::getArray(answer, "progs"))
    for (const Value& value : values->GetArray())
      if (value.IsUint64()) figures.insert(figures.begin(), value.GetUint64());
  return figures;
}

}  // namespace

// ---- answers over the socket ----

bool SlotModel::setJsonPayLine(const Value* answer) {
  // No answer leaves the present bets alone, while a refused or incomplete one empties them.
  if (!answer) return false;
  clearPayLine();
  const Value *lines = jsonw::getInt(answer, "lines"), *bets = jsonw::getArray(answer, "linebet");
  // The lists are read straight into the members, so a failure halfway leaves them partly filled;
  // the clearPayLine below takes that back.
  const bool good = accepted(answer) && jsonw::getInt(answer, "kind") && lines && bets &&
                    readRows(jsonw::getArray(answer, "linedata"), lineData_) && readWhole(*bets, lineBet_) &&
                    jsonw::copyDocument(*answer, payLineAnswer_);
  if (!good) {
    clearPayLine();
    return false;
  }
  payLines_ = currentPayLines_ = lines->GetInt();
  return true;
}

bool SlotModel::setJsonBetChange(const Value* answer) {
  if (!answer) return false;
  clearBetChange();
  if (!accepted(answer)) return false;
  for (const std::string& key : progressiveModel_.getBetChange()) {
    const Value* value = jsonw::getValue(answer, key);
    if (!value || !(value->IsUint64() || value->IsString())) return false;
    // A value without a usable amount still takes its place as 0, so that the figures stay in step
    // with the keys.
    progressive_.push_back(jsonw::amount(value).value_or(0));
  }
  return true;
}

// ---- answers over HTTP ----

bool SlotModel::setHttpSlotEnterJson(const Value& answer) {
  clearPayLine();
  const int lines = jsonw::GetInt(answer, "payline", -1);
  if (lines == -1 || !readRows(jsonw::getArray(answer, "paylines"), lineData_) ||
      !readRows(jsonw::getArray(answer, "betchans"), betChans_)) {
    clearPayLine();
    return false;
  }
  payLines_ = currentPayLines_ = lines;
  // A fresh document drops the old one's allocator; copying into the old one would let its pool
  // grow with each answer.
  enterAnswer_ = jsonw::Document();
  enterAnswer_.CopyFrom(answer, enterAnswer_.GetAllocator());
  // Must run before the lines below, which decide by the freeSpin_, freeGame_ and respin_ that it
  // sets.
  readFreeGame(answer);
  progressive_ = readFigures(&answer);
  beforeFreeSpin_ = freeSpin_;
  const int chan = jsonw::GetInt(answer, "chan", -1);
  // The test of `chan` also guards findHttpBet, which indexes the table with it unchecked.
  if ((freeGame_ == 0 && respin_ < 1) || !inside(betChans_, chan))
    initHttpBetIndex(GameUser::getInstance()->getCoin() / kStartShare);
  else
    findHttpBet(chan, jsonw::GetInt(answer, "bet"));  // pending free games and respins keep theirs
  return true;
}

void SlotModel::readFreeGame(const Value& answer) {
  freeGame_ = jsonw::GetInt(answer, "freegame");
  freeKind_ = jsonw::GetInt(answer, "freekind");
  freeSpin_ = jsonw::GetInt(answer, "freespin");
  freeIndex_ = jsonw::GetInt(answer, "freeindx");
  respin_ = jsonw::GetInt(answer, "respin");
  lastEarn_ = jsonw::amount(answer, "lastearn").value_or(0);
  totWin_ = jsonw::amount(answer, "totwin").value_or(0);
}

bool SlotModel::setHttpBetChange(const Value* answer) {
  const Value* kind = jsonw::getInt(answer, "kind");
  const int bet = jsonw::GetInt(answer, "bet", -1);
  // A missing bet reads as -1 and is refused here. No member is written until the row is known
  // too, so a refused answer changes nothing.
  if (!kind || kind->GetInt() != kind_ || bet < 0) return false;
  const auto holds = [bet](const std::vector<int>& row) { return inside(row, indexOf(row, bet)); };
  const auto first = std::find_if(betChans_.begin(), betChans_.end(), holds);
  const Value* named = jsonw::getInt(answer, "chan");
  // Without a named row the first one that holds the bet is taken. If none does, the result is the
  // number of rows, which the next test refuses.
  const int chan = named ? named->GetInt() : static_cast<int>(first - betChans_.begin());
  if (!inside(betChans_, chan)) return false;
  betChanIndex_ = chan;
  lineBetIndex_ = indexOf(betChans_[chan], bet);
  progressive_ = readFigures(answer);
  const Value* gauge = jsonw::getString(answer, "gauge");
  gauge_ = gauge ? scanNumber<int>(gauge->GetString()).value_or(0) : 0;
  readFreeGame(*answer);
  return true;
}

// The answer from entering and the jackpot figures stay; only lines, bets and the position in them
// go.
void SlotModel::clearPayLine() {
  payLineAnswer_.SetNull();
  lineData_.clear();
  lineBet_.clear();
  betChans_.clear();
  lineBetIndex_ = betChanIndex_ = payLines_ = currentPayLines_ = 0;
}

// ---- the present bet ----

// A position that the table no longer has becomes its first.
int SlotModel::getCurrentLineBet() {
  // The row is put right before it is used as an index, and the empty table is left before that
  // happens. Not const, because the repaired position is kept.
  if (http_ && !inside(betChans_, betChanIndex_)) betChanIndex_ = 0;
  if (http_ && betChans_.empty()) return 0;
  const std::vector<int>& bets = http_ ? betChans_[betChanIndex_] : lineBet_;
  if (!inside(bets, lineBetIndex_)) lineBetIndex_ = 0;
  return bets.empty() ? 0 : bets[lineBetIndex_];
}

int64_t SlotModel::getTotalBet() {
  // Widened before multiplying: 50 lines at 50,000,000 make 2,500,000,000, too much for an int.
  return static_cast<int64_t>(currentPayLines_) * getCurrentLineBet();
}

bool SlotModel::isMaxBet() const {
  if (!http_) return lineBet_.empty() || lineBetIndex_ == last(lineBet_);
  // With an empty last row last() is -1, and >= still counts any position there as the end.
  return betChans_.empty() || (betChanIndex_ == last(betChans_) && lineBetIndex_ >= last(betChans_.back()));
}

bool SlotModel::isMinBet() const {
  if (http_ ? betChans_.empty() : lineBet_.empty()) return true;
  // This kind has a second lowest position, index 4, besides the usual index 0.
  if (kind_ == kBlockKind && lineBetIndex_ == 4) return true;
  return lineBetIndex_ == 0 && (!http_ || betChanIndex_ == 0);
}

// ---- the first bet ----

void SlotModel::initBetIndex() {
  const uint64_t limit = GameUser::getInstance()->getCoin() / kStartShare;
  if (http_)
    initHttpBetIndex(limit);
  else
    initSockBetIndex(limit);
}

bool SlotModel::affordable(int bet, uint64_t limit) const {
  const int64_t total = static_cast<int64_t>(payLines_) * bet;
  // The total is compared as unsigned only once it is known to be above zero; zero or less always
  // passes.
  return total <= 0 || static_cast<uint64_t>(total) <= limit;
}

void SlotModel::initHttpBetIndex(uint64_t limit) {
  betChanIndex_ = lineBetIndex_ = 0;
  // The last bet that passes wins, so the rows should rise. With rows {1, 5} and {10, 50}, 20
  // lines and a limit of 300, the totals are 20, 100, 200 and 1,000: row 1, index 0 is chosen. If
  // none passes, the very first bet stays.
  for (int chan = 0; chan <= last(betChans_); ++chan)
    for (int i = 0; i <= last(betChans_[chan]); ++i)
      if (affordable(betChans_[chan][i], limit)) {
        betChanIndex_ = chan;
        lineBetIndex_ = i;
      }
}

void SlotModel::initSockBetIndex(uint64_t limit) {
  // At least 1, or the loop would never advance. Only the last entry of each block is tried: with
  // 5 multipliers, indexes 4, 9, 14 and so on. Index 4 stays if none is affordable.
  const int block = std::max(maxBetMultiplier_, 1);
  lineBetIndex_ = block - 1;
  for (int i = block - 1; i <= last(lineBet_); i += block)
    if (affordable(lineBet_[i], limit)) lineBetIndex_ = i;
}

void SlotModel::findHttpBet(int chan, int bet) {
  betChanIndex_ = chan;
  lineBetIndex_ = indexOf(betChans_[chan], bet);
  if (inside(betChans_[chan], lineBetIndex_)) return;
  // The member itself is the counter, so the return leaves it on the row found. If no row has the
  // bet it ends past the table, and getCurrentLineBet then goes back to the first.
  for (betChanIndex_ = 0; betChanIndex_ <= last(betChans_); ++betChanIndex_) {
    lineBetIndex_ = indexOf(betChans_[betChanIndex_], bet);
    if (inside(betChans_[betChanIndex_], lineBetIndex_)) return;
  }
}

void SlotModel::setEventBetIndex(long long minBet) {
  const uint64_t limit = GameUser::getInstance()->getCoin() / kStartShare;
  initSockBetIndex(limit);
  // A minimum within the player's limit keeps the bet just chosen. Otherwise the first bet whose
  // total reaches it is taken: for 1,000 with 20 lines, bets of 10, 25, 50 and 100 give index 2.
  if (minBet <= 0 || limit >= static_cast<uint64_t>(minBet)) return;
  const auto reaches = [&](int bet) { return static_cast<int64_t>(bet) * currentPayLines_ >= minBet; };
  lineBetIndex_ = static_cast<int>(std::find_if(lineBet_.begin(), lineBet_.end(), reaches) - lineBet_.begin());
}

// ---- plus and minus ----

bool SlotModel::increaseLineBetIndex() {
  if (maxBetMultiplier_ > 1) return moveToBlock(lineBetIndex_ / maxBetMultiplier_ + 1);
  const bool more = lineBetIndex_ < last(lineBet_);
  lineBetIndex_ = more ? lineBetIndex_ + 1 : std::max(last(lineBet_), 0);
  return more;
}

bool SlotModel::decreaseLineBetIndex() {
  if (maxBetMultiplier_ > 1) return moveToBlock(lineBetIndex_ / maxBetMultiplier_ - 1);
  const bool more = lineBetIndex_ > 0;
  lineBetIndex_ = more ? lineBetIndex_ - 1 : 0;
  return more;
}

// The same multiplier in another block. False: there is no such block.
bool SlotModel::moveToBlock(int block) {
  // With 5 multipliers and the third in use, block 1 gives 1 × 5 + 3 - 1 = 7. Block -1 gives a
  // negative index, which the next test refuses.
  const int index = block * maxBetMultiplier_ + betMultiplier_ - 1;
  if (!inside(lineBet_, index)) return false;
  lineBetIndex_ = index;
  return true;
}

bool SlotModel::getHttpBetChange(int up, int* chan, int* bet) {
  if (!http_) return false;
  *bet = getCurrentLineBet();
  *chan = betChanIndex_;
  // getCurrentLineBet has already repaired the position, and an empty table counts as both highest
  // and lowest, so the row can be indexed below. On this false the outputs hold the present bet.
  if (up ? isMaxBet() : isMinBet()) return false;
  int row = betChanIndex_, index = lineBetIndex_ + (up ? 1 : -1);
  // Past the end of a row the search goes on in the next: with {1, 5} and {10, 50}, up from 5
  // gives 10, and down from 10 gives 5.
  if (!inside(betChans_[row], index)) {
    row += up ? 1 : -1;
    if (!inside(betChans_, row)) return false;
    index = up ? 0 : last(betChans_[row]);
  }
  if (!inside(betChans_[row], index)) return false;
  *chan = row;
  *bet = betChans_[row][index];
  return true;
}
