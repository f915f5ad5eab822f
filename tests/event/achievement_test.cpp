// What the achievement event makes of its answers, also of those that come out of turn or half empty.
#include "event/game_event.h"
#include "model/event_news.h"
#include "ui/frame_scene.h"

namespace {

jsonw::Document json(const std::string& text) {
  jsonw::Document doc;
  jsonw::parse(doc, text);
  return doc;
}

class Achievement : public FrameTest {
 protected:
  ~Achievement() override {
    GameEvent::destroyInstance();
    EventNews::destroyInstance();
  }
  GameEvent& event = *GameEvent::getInstance();
};

TEST_F(Achievement, RunsOnlyAfterTheLoginHasSaidSoAndItsHoldOffIsOver) {
  EventNews::getInstance()->setAchievement(json(R"({"propid":1})"));
  EXPECT_FALSE(event.isAchievementEvent());
  EventNews::getInstance()->setAchievement(json(R"({"remain":2})"));
  EXPECT_FALSE(event.isAchievementEvent());
  h.frames(121);
  EXPECT_TRUE(event.isAchievementEvent());
}

TEST_F(Achievement, AnEnterAnswerBeforeTheInfoMakesNoMissionsAndNoLeastBet) {
  jsonw::Document enter = json(R"({"state":{"CODE":"OK"},
      "achievement":{"status":{"current_turn":2},"spread":{"1":{"objective":{"now":1,"goal":2}}}}})");
  engine::raise("achievement_enter", enter);
  EXPECT_EQ(event.info().currentTurn, 2);
  EXPECT_TRUE(event.info().spread.empty());
  EXPECT_EQ(event.getAchievementEventMinBet(), 0);
}

TEST(AchievementInfo, CountsSymbolsAndRingsOnlyWhenAMissionGetsDone) {
  AchievementEventInfo info;
  info.readCatalog(json(R"({"my":{"spread":{
      "1":{"rule_x_criteria":"SYMBOL","rule_y_criteria":"12","rule_y_value":"12","objective":{"now":8,"goal":10}},
      "3":{"rule_x_criteria":"SYMBOL","rule_y_criteria":"5","rule_y_value":5}}}})"));
  int sum = 0;
  EXPECT_EQ(info.countSymbols({{12, 0, 12}, {1, 12, 2}}, sum), R"({"12":3,"5":0})");
  EXPECT_EQ(sum, 3);
  for (const auto& [now, rings] : {std::pair{9, false}, {10, true}, {11, false}}) {
    EXPECT_EQ(info.readProgress(json(R"({"1":{"objective":{"now":)" + std::to_string(now) + "}}}")), rings) << now;
  }
}

TEST(AchievementInfo, TheBoxesNotPickedLackOnePrize) {
  const auto gift = AchievementEventGift::from(json(R"({"prize":{"value":500},"box":[100,500,1000,500,2000,5000]})"));
  EXPECT_EQ(gift.otherBoxes(), (std::vector<int64_t>{100, 1000, 500, 2000, 5000}));
}

}  // namespace
