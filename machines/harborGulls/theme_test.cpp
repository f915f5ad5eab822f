// What only Harbor Gulls does: the two wheels, the lighthouse, and a pay cycle that passes over the trigger.
#include "machines/harborGulls/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class HarborGulls : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("harborGulls")); }

  void winSeries(int spins, const std::string& wheel) {
    answer({.scatters = {0, 2, 4},
            .pays = {{0, 90, {10, 11, 12}}, {PayData::Scatters, 60, {5, 7, 9}}, {1, 10, {0, 1, 2}}},
            .freeSpins = spins,
            .more = "\"freewheel\":" + wheel});
  }
  bool shows(const std::string& path, int seconds) {
    return h.until([&] { return visible(path); }, seconds * 60);
  }
  float turned(const std::string& wheel) { return part("freeSpinNotice/parent/" + wheel)->rotation(); }
};

TEST_F(HarborGulls, UntouchedWheelsStartLateAndStopOnTheAnswer) {
  winSeries(12, "[1,1,1,1,2]");
  ASSERT_TRUE(reach(Step::Notice));
  seconds(31.8f);
  EXPECT_EQ(turned("smallWheel"), 0);
  ASSERT_TRUE(shows("freeSpinNotice/parent/largeWin", 11));
  const long small = std::lround(turned("smallWheel"));
  EXPECT_TRUE(small == -870 || small == -1050) << small;
  EXPECT_NEAR(turned("largeWheel"), 920, 0.1);
  ASSERT_TRUE(reach(Step::LevelUp));
  EXPECT_TRUE(visible("freeSpinDisplay/mulText"));
}

TEST_F(HarborGulls, TheNoticeClosesOnWhatTheWheelsCannotShow) {
  for (const auto& [spins, wheel] : {std::pair{8, "[1,1,1,1]"}, {7, "[1,1,1,1,3]"}, {5, "[1,1,1,1,\"x\"]"}}) {
    ASSERT_TRUE(enter("harborGulls"));
    winSeries(spins, wheel);
    ASSERT_TRUE(reach(Step::LevelUp)) << wheel;
    EXPECT_FALSE(visible("freeSpinNotice")) << wheel;
    EXPECT_EQ(text("freeSpinDisplay/countText"), std::to_string(spins));
  }
}

TEST_F(HarborGulls, ThePayCyclePassesOverTheTrigger) {
  winSeries(5, "[1,1,1,1,1]");
  ASSERT_TRUE(reach(Step::Pays));
  const auto moves = [this](int cell) { return machine->symbolNode(cell)->runningActions() > 0; };
  ASSERT_TRUE(h.until([&] { return moves(0) || moves(10); }, 100));
  EXPECT_TRUE(moves(0));  // the pay after the trigger
  EXPECT_FALSE(moves(7));
}

TEST_F(HarborGulls, AMissedScatterLeavesTheTideBehindTheReels) {
  winSeries(5, "[1,1,1,1,1]");
  ASSERT_TRUE(finish());
  answer({.scatters = {0}, .freeSpins = 5, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Result));
  for (int reel = 0; reel < 5; ++reel) EXPECT_TRUE(visible(numbered("reelBg%d", reel))) << reel;
}

TEST_F(HarborGulls, OnlyTheWonStoreyPulses) {
  const struct { int bucks, jackpot, pulses; } spins[] = {{6, 0, 6}, {6, 1, 9}, {0, 0, 0}, {7, 2, 7}, {12, 0, 0}};
  for (const auto& s : spins) {
    answer({.pays = {{PayData::Bonus, 60, {5, 6, 7}, "\"bucks\":" + std::to_string(s.bucks)}},
            .more = "\"jackpot\":" + std::to_string(s.jackpot)});
    ASSERT_TRUE(reach(Step::Count));
    h.frames(5);
    for (int level = 5; level <= 9; ++level)
      EXPECT_EQ(part(numbered("buck%dBg", level))->scale().x > 1, level == s.pulses) << s.bucks << " at " << level;
    ASSERT_TRUE(hurry());
  }
}

}  // namespace
