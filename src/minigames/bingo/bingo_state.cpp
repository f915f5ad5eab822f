#include "minigames/bingo/bingo_state.h"

#include <algorithm>
#include <bit>

#include "model/game_user.h"
#include "model/take.h"

namespace {

BingoState::Code codeOf(jsonw::From answer) {
  const jsonw::Value* code = jsonw::getString(answer, "code");
  return code ? BingoState::Code(code->GetString()) : std::nullopt;
}

std::vector<int> integers(jsonw::From object, const char* name) {
  std::vector<int> all;
  if (const jsonw::Value* list = jsonw::getArray(object, name)) {
    for (const jsonw::Value& n : list->GetArray()) all.push_back(n.IsInt() ? n.GetInt() : 0);
  }
  return all;
}

void takePercent(jsonw::From object, const char* name, float& into) {
  const jsonw::Value* n = jsonw::getValue(object, name);
  if (n && n->IsNumber()) into = n->GetFloat();
}

BingoMatch matchOf(const jsonw::Value& entry) {
  BingoMatch match;
  if (!entry.IsArray() || entry.Empty()) return match;
  if (entry[0].IsInt()) match.ball = entry[0].GetInt();
  const jsonw::Value& last = entry[entry.Size() - 1];
  if (entry.Size() > 1 && last.IsInt()) match.cellMask = last.GetInt();
  return match;
}

}  // namespace

BingoState::Code BingoState::readInfo(jsonw::From answer, bool fromLobby) {
  const Code code = codeOf(answer);
  if (!code) return code;
  const jsonw::Value* status = jsonw::getObject(answer, "status");
  bingoEvent_ = code == "ok";
  if (code == "ok") {
    infoLoaded = true;
    finished = false;
    if (status) readStatus(*status);
    if (const jsonw::Value* config = jsonw::getObject(answer, "config")) readConfig(*config);
  } else if (code == "notintime" || (code == "paused" && fromLobby)) {
    startTime_ = jsonw::GetUInt64(answer, "start_at");
    endTime_ = jsonw::GetUInt64(answer, "expire_at");
  } else if (code == "expired") {
    finished = true;
    if (status) {
      stage_ = jsonw::GetInt(status, "stage", 1);
      stageMax_ = jsonw::GetInt(status, "stage_maxnum");
    }
  }
  stage_ = std::clamp(stage_, 1, kStages);
  return code;
}

void BingoState::readStatus(const jsonw::Value& status) {
  take::text(status, "playdt", playDt_);
  take::integer(status, "configid", configId);
  take::integer(status, "stage", stage_);
  take::integer(status, "stage_maxnum", stageMax_);
  take::integer(status, "vipclass", vipClass_);
  take::integer(status, "balls_index", ballsIndex_);
  takePercent(status, "progress", progress_);
  readBalls(status);
  readCard(status);
}

void BingoState::readConfig(const jsonw::Value& config) {
  startTime_ = jsonw::GetUInt64(jsonw::getObject(config, "start"), "time");
  endTime_ = jsonw::GetUInt64(jsonw::getObject(config, "end"), "time");
  stageRewards.clear();
  const jsonw::Value* prizes = jsonw::getObject(config, "stage_rewards");
  for (int i = 1; prizes && i <= kStages; ++i) stageRewards.push_back(jsonw::GetInt64(prizes, std::to_string(i)));
}

void BingoState::readBalls(jsonw::From object) {
  take::integer(object, "lastball", lastBall_);
  take::integer(object, "newballs", newBalls_);
  take::integer(object, "balls", balls_);
  take::integer(object, "leftdraws", leftDraws_);
}

void BingoState::readCard(const jsonw::Value& object) {
  matrix.clear();
  for (const int number : integers(object, "matrix")) matrix.push_back({static_cast<int>(matrix.size()) + 1, number});
  numbers = integers(object, "numbers");
}

BingoState::Code BingoState::readProgress(jsonw::From answer) {
  const Code code = codeOf(answer);
  if (code && code != "fail") bingoEvent_ = code == "ok";
  if (code != "ok") return code;
  const jsonw::Value* gauge = jsonw::getObject(answer, "progress");
  takePercent(gauge, "progress", progress_);
  takePercent(gauge, "finalguage", finalguage_);
  take::integer(gauge, "leftdraws", leftDraws_);
  take::integer(gauge, "balls", balls_);
  return code;
}

BingoState::Code BingoState::readDraw(jsonw::From answer) {
  const Code code = codeOf(answer);
  if (code && code != "notintime") bingoEvent_ = code == "ok";
  const jsonw::Value* prize = jsonw::getObject(answer, "prize");
  if (code != "ok" || !prize) return code;
  take::integer(prize, "matches", matches_);
  take::integer(prize, "payindex", payIndex_);
  take::integer(prize, "reward", reward_);
  paylines = integers(prize, "paylines");
  readBalls(jsonw::getObject(prize, "thisturn"));
  readCard(*prize);
  matchFlow.clear();
  if (const jsonw::Value* flow = jsonw::getArray(prize, "matchflow")) {
    for (const jsonw::Value& entry : flow->GetArray()) matchFlow.push_back(matchOf(entry));
  }
  return code;
}

bool BingoState::isBingoEvent() const {
  const auto now = static_cast<uint64_t>(GameUser::getInstance()->getServerTime());
  const bool timed = startTime_ != 0 && endTime_ != 0;
  return bingoEvent_ != 0 && (!timed || (startTime_ < now && now < endTime_));
}

int64_t BingoState::stageReward(int stage) const {
  constexpr int64_t kUsualStep = 50'000;
  return stageRewards.size() < kStages ? stage * kUsualStep : stageRewards[static_cast<size_t>(stage - 1)];
}

int BingoState::findMatchFlow(int ball) const {
  int cell = -1;
  for (const BingoMatch& m : matchFlow) {
    if (m.ball == ball && m.cellMask >= 1) cell = getNumberPosition(static_cast<unsigned long>(m.cellMask));
  }
  return cell;
}

int BingoState::getNumberPosition(unsigned long mask) {
  return static_cast<int>(std::bit_width(mask)) - 1;
}

bool BingoState::isMatchNumber(int number) const {
  return std::ranges::find(numbers, number) != numbers.end();
}
