#pragma once

// The running campaign of the achievement event as the server tells it: three machines to work through, three missions
// on each, a gift for each; and all of it three turns over, at rising bets.
#include <cstdint>
#include <string>
#include <vector>

#include "base/json.h"

struct AchievementEventSlot {  // one mission
  int slotId = 0;              // its machine's kind
  int64_t now = 0, goal = 0;
  int achieveRatio = 0;
  std::string achieveText, title;
  std::string ruleXCriteria, ruleYCriteria;  // "SYMBOL", and the name under which the count is reported
  int64_t ruleXValue = 0, ruleYValue = 0;    // the second is the symbol

  bool done() const { return now >= goal; }
};

struct EventSegment {
  int orderNo = 0;
  std::string achieveTitle;
};

struct EventTurn {
  int64_t minBet = 0;
  std::vector<EventSegment> segments;
};

struct AchievementEventGift {
  int64_t value = 0;
  int index = 0;
  std::vector<int64_t> box;  // empty: no pick

  static AchievementEventGift from(jsonw::From result);
  std::vector<int64_t> otherBoxes() const;  // all but the first that holds the prize
};

struct AchievementEventInfo {
  unsigned campaignId = 0;
  std::string campaignName, flowType, beginDt, endDt;
  int iterationType = 0;                 // missions on show
  int64_t expireAt = 0, remainTime = 0;  // server time; seconds left when the answer came
  bool complete = false;
  int currentTurn = 0, currentGroup = 0;  // from 1; the group is the machine's place
  int reward = -1;
  std::string rewardText;
  std::vector<int> slotKinds;
  std::vector<AchievementEventSlot> spread;
  std::vector<EventTurn> turns;

  void clear() { *this = {}; }
  void readCatalog(jsonw::From catalog);
  bool readStatus(jsonw::From status);    // true: it announces the gift
  bool readProgress(jsonw::From spread);  // true: a mission has just been done

  bool giftReady() const { return !rewardText.empty() || reward == 1; }
  int64_t minBet() const;  // 0: no turn is known
  // The counts of the symbol missions as a JSON object; `sum` gets them all together.
  std::string countSymbols(const std::vector<std::vector<int>>& reels, int& sum) const;
};
