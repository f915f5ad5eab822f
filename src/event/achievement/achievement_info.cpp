#include "event/achievement/achievement_info.h"

#include <algorithm>

#include "base/strings.h"
#include "model/take.h"

namespace {

constexpr const char* kThree[] = {"1", "2", "3"};

void readObjective(jsonw::From entry, AchievementEventSlot& mission) {
  const jsonw::Value* objective = jsonw::getObject(entry, "objective");
  take::integer(entry, "slotid", mission.slotId);
  take::text(entry, "title", mission.title);
  take::integer(objective, "now", mission.now);
  take::integer(objective, "goal", mission.goal);
  take::integer(objective, "achieve_ratio", mission.achieveRatio);
  take::text(objective, "achieve_text", mission.achieveText);
  replaceStr(mission.achieveText, " ", "");
}

AchievementEventSlot missionOf(jsonw::From entry) {
  AchievementEventSlot mission;
  readObjective(entry, mission);
  take::text(entry, "rule_x_criteria", mission.ruleXCriteria);
  take::integer(entry, "rule_x_value", mission.ruleXValue);
  take::text(entry, "rule_y_criteria", mission.ruleYCriteria);
  take::number(entry, "rule_y_value", mission.ruleYValue);
  return mission;
}

EventTurn turnOf(jsonw::From entry) {
  EventTurn turn;
  take::integer(entry, "minbet", turn.minBet);
  for (const char* n : kThree) {
    const jsonw::Value* segment = jsonw::getObject(jsonw::getObject(entry, "segment"), n);
    if (segment)
      turn.segments.push_back({jsonw::GetInt(segment, "order_no"), jsonw::GetString(segment, "achieve_title")});
  }
  return turn;
}

template <class T>
std::vector<T> integers(jsonw::From object, const char* name) {
  std::vector<T> all;
  if (const jsonw::Value* list = jsonw::getArray(object, name)) {
    for (const jsonw::Value& n : list->GetArray()) all.push_back(n.Is<T>() ? n.Get<T>() : 0);
  }
  return all;
}

}  // namespace

AchievementEventGift AchievementEventGift::from(jsonw::From result) {
  const jsonw::Value* prize = jsonw::getObject(result, "prize");
  return {std::max<int64_t>(0, jsonw::GetInt64(prize, "value")), jsonw::GetInt(prize, "index"),
          integers<int64_t>(result, "box")};
}

std::vector<int64_t> AchievementEventGift::otherBoxes() const {
  std::vector<int64_t> others = box;
  if (const auto prize = std::ranges::find(others, value); prize != others.end()) others.erase(prize);
  return others;
}

void AchievementEventInfo::readCatalog(jsonw::From catalog) {
  clear();
  const jsonw::Value *property = jsonw::getObject(catalog, "property"), *my = jsonw::getObject(catalog, "my");
  take::integer(property, "campaign_id", campaignId);
  take::text(property, "campaign_name", campaignName);
  take::text(property, "flow_type", flowType);
  take::integer(property, "iteration_type", iterationType);
  take::text(property, "begin_dt", beginDt);
  take::text(property, "end_dt", endDt);
  slotKinds = integers<int>(property, "slots");
  take::integer(catalog, "expire_at", expireAt);
  take::integer(catalog, "remain", remainTime);
  readStatus(jsonw::getObject(my, "status"));
  for (const char* n : kThree) {
    if (const jsonw::Value* all = jsonw::getObject(my, "spread")) spread.push_back(missionOf(jsonw::getObject(all, n)));
    if (const jsonw::Value* all = jsonw::getObject(catalog, "turns")) turns.push_back(turnOf(jsonw::getObject(all, n)));
  }
}

bool AchievementEventInfo::readStatus(jsonw::From status) {
  if (!status.get()) return false;
  if (std::string said; take::text(status, "complete", said)) complete = said == "Y";
  take::integer(status, "current_turn", currentTurn);
  take::integer(status, "current_group", currentGroup);
  if (take::integer(status, "reward", reward)) return false;
  rewardText.clear();
  if (!take::text(status, "reward", rewardText)) return false;
  reward = 1;
  return true;
}

bool AchievementEventInfo::readProgress(jsonw::From all) {
  bool justDone = false;
  for (size_t i = 0; i < spread.size(); ++i) {
    const bool was = spread[i].done();
    readObjective(jsonw::getObject(all, kThree[i]), spread[i]);
    justDone |= !was && spread[i].done();
  }
  return justDone;
}

int64_t AchievementEventInfo::minBet() const {
  return currentTurn >= 1 && currentTurn <= std::ssize(turns) ? turns[static_cast<size_t>(currentTurn - 1)].minBet : 0;
}

std::string AchievementEventInfo::countSymbols(const std::vector<std::vector<int>>& reels, int& sum) const {
  std::string members;
  sum = 0;
  for (const AchievementEventSlot& mission : spread) {
    if (mission.ruleXCriteria != "SYMBOL") continue;
    int count = 0;
    for (const std::vector<int>& reel : reels) count += static_cast<int>(std::ranges::count(reel, mission.ruleYValue));
    members += (members.empty() ? "\"" : ",\"") + mission.ruleYCriteria + "\":" + std::to_string(count);
    sum += count;
  }
  return '{' + members + '}';
}
