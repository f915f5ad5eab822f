// Juniper Grove: which reels its bottles tease and lock, and the states of a multiplied win.
#include "machines/juniperGrove/theme.h"

#include "tests/machines/machine_test.h"

namespace {

using JuniperGrove = ThemeTest;

TEST_F(JuniperGrove, BottlesLockTheirReelsForOneFreeRespin) {
  ASSERT_TRUE(enter("juniperGrove"));
  answer({.scatters = {0, 1}, .more = R"("respin":1)"});
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector<int>{17, 25, 63, 101, 139}));
  EXPECT_EQ(part("lockBottleLayer")->children().size(), 2u);

  const uint64_t before = coins();
  balance += kBet;
  answer({.scatters = {0, 1, 3}});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector<int>{0, 0, 33, 41, 49}));
  EXPECT_FALSE(visible("reelAccel1"));
  EXPECT_TRUE(visible("reelAccel2"));
  EXPECT_EQ(coins(), before);
  ASSERT_TRUE(finish());
  EXPECT_FALSE(visible("lockBottleLayer"));
  EXPECT_FALSE(visible("reelAccel4"));

  answer({.scatters = {4}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->plan().size(0), 17);
  EXPECT_FALSE(machine->plan().lands(4));
  EXPECT_EQ(coins(), balance);
}

TEST_F(JuniperGrove, AMultipliedWinIsCountedWithoutItsFactorFirst) {
  ASSERT_TRUE(enter("juniperGrove"));
  answer({.pays = {{0, 80, {5, 6, 7}, R"("oripay":10,"multiply":8)"}, {1, 5, {0, 1, 2}}}});
  ASSERT_TRUE(h.until([this] { return visible("reelDark"); }, 600));
  EXPECT_EQ(machine->winCount.figure()->text(), "15");
  ASSERT_TRUE(finish());
  EXPECT_EQ(states, (std::vector<int>{Step::Begin, Step::Bet, VurOrodarUvevad::kRespinAccel, Step::Launch, Step::Reels,
                                      Step::Result, Step::SplitCount, Step::EachPay, Step::WinPopup, Step::Pause,
                                      Step::Finished}));
  EXPECT_EQ(room.win, 85u);
  EXPECT_EQ(coins(), balance);
}

}  // namespace
