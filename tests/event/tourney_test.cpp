// The tourney of the room that the player is in: nobody sees it, but it must be entered anew whenever its time is up.
#include "event/game_event.h"
#include "model/event_news.h"
#include "tests/slot/room/room_visit.h"

namespace {

class Tourney : public RoomVisit {
 protected:
  ~Tourney() override {
    GameEvent::destroyInstance();
    EventNews::destroyInstance();
  }
  GameEvent& event = *GameEvent::getInstance();
};

TEST_F(Tourney, IsEnteredAnewWhenItsTimeIsUpAndLeftWithTheRoom) {
  ASSERT_TRUE(enter(kSocketMachine));
  ASSERT_TRUE(until([this] { return event.getTourneyRemainTime() > 0; }, 5)) << "the room has not entered it";
  jsonw::Document answer = parsed(R"({"remain":2})");
  engine::raise("tourney_enter", answer);
  wait(2.5f);
  EXPECT_EQ(event.getTourneyRemainTime(), 0);
  EXPECT_TRUE(until([this] { return event.getTourneyRemainTime() > 2; }, 10));
  h->tap(room()->getTopLayer()->child("toLobbyBtn"));
  ASSERT_TRUE(until([this] { return engine::stage().running() == lobby; }, 30));
  EXPECT_EQ(event.getTourneyRemainTime(), -1);
}

}  // namespace
