// Eagle Canyon: which jackpot board lights up, and the count that doubles.
#include "tests/machines/machine_test.h"

namespace {

using EagleCanyon = ThemeTest;

TEST_F(EagleCanyon, TheBoardFollowsTheJackpotPay) {
  ASSERT_TRUE(enter("eagleCanyon"));
  const struct {
    int line;
    const char *pay, *more;
    int board;
  } cases[] = {{-2, R"("bucks":7)", "", 7},
               {-2, R"("bucks":7)", R"("jackpot":1)", 10},
               {-2, R"("bucks":5)", "", 0},
               {0, R"("bucks":8)", "", 0}};
  for (const auto& [line, pay, more, board] : cases) {
    answer({.pays = {{line, 60, {5, 6, 7}, pay}}, .more = more});
    ASSERT_TRUE(hurry());
    for (int eagles = 6; eagles <= 10; ++eagles)
      EXPECT_EQ(visible("jackpotAny" + std::to_string(eagles)), eagles == board) << pay << more;
  }
}

TEST_F(EagleCanyon, TheSpinThatWinsFreeSpinsCountsHalfItsWinFirst) {
  ASSERT_TRUE(enter("eagleCanyon"));
  answer({.pays = {{0, 100, {5, 6, 7}}}, .freeSpins = 2});
  ASSERT_TRUE(reach(Step::Count));
  seconds(machine->getCoinAnimationDuration() - 1);
  EXPECT_EQ(room.win, 50u);
  seconds(1);
  EXPECT_EQ(room.win, 100u);
}

TEST_F(EagleCanyon, AFreeSpinCountsHalfItsWinAndEndsOnTheWholeEvenWhenSkipped) {
  for (const bool skipped : {false, true}) {
    ASSERT_TRUE(enter("eagleCanyon"));
    answer({.freeSpins = 2});
    ASSERT_TRUE(hurry());
    answer({.pays = {{0, 100, {5, 6, 7}}}, .freeSpins = 2, .freeIndex = 1});
    ASSERT_TRUE(reach(Step::Count));
    seconds(machine->getCoinAnimationDuration() - 1);
    EXPECT_EQ(machine->winCount.figure()->text(), "50");
    if (skipped) pressStop();
    seconds(1);
    EXPECT_EQ(machine->winCount.figure()->text(), "100");
  }
}

}  // namespace
