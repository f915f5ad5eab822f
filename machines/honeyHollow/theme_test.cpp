// What only Honey Hollow does: the nudge, the tall wilds of free spins, the lit prize.
#include "machines/honeyHollow/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class HoneyHollow : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("honeyHollow")); }
};

TEST_F(HoneyHollow, OnlyAWinWithAWholeListOfMarksIsNudged) {
  const struct {
    const char* marks;
    bool win, nudged;
  } spins[] = {{"[0,128,0,0,0, 0,0,0,0,0, 0,0,0,0,0]", true, true},
               {"[0,128,0,0,0, 0,0,0,0,0, 0,0,0,0,0]", false, false},
               {"[0,0,0,0,0, 0,128,0,0,0, 0,128,0,0,0]", true, true},
               {"[0,128,0,0,0]", true, false},
               {R"([0,"x",0,0,0, 0,0,0,0,0, 0,0,0,0,0])", true, false}};
  for (const auto& s : spins) {
    TestAnswer result{.cells = {{1, 2}, {6, 2}, {11, 2}}, .more = std::string(R"("freewheel":)") + s.marks};
    if (s.win) result.pays = {{0, 40, {5, 6, 7}}};
    answer(result);
    ASSERT_TRUE(finish()) << s.marks;
    for (const int cell : {1, 6, 11}) EXPECT_EQ(shown(cell), s.nudged ? 128 : 2) << s.marks;
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(HoneyHollow, TheClosingDisplayShowsTheNudgedReelFull) {
  answer({.cells = {{1, 128}, {6, 128}, {11, 2}},
          .pays = {{0, 40, {10, 11, 12}}},
          .freeSpins = 1,
          .more = R"("freewheel":[0,0,0,0,0, 0,0,0,0,0, 0,128,0,0,0])"});
  answer({.freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(hurry());
  for (const int cell : {1, 6, 11}) EXPECT_EQ(shown(cell), 256) << cell;
}

TEST_F(HoneyHollow, AFullReelBecomesATallWildOnlyInFreeSpins) {
  TestAnswer full{.cells = {{2, 128}, {7, 128}, {12, 128}}, .freeSpins = 2};
  answer(full);
  ASSERT_TRUE(reach(Step::Pays));
  EXPECT_EQ(shown(7), 128);
  full.freeIndex = 1;
  answer(full);
  ASSERT_TRUE(
      h.until([&] { return machine->spin().isFreeSpin() && machine->spin().getState() == Step::Reels; }, 60 * 60));
  EXPECT_EQ(machine->plan().size(2), 11);
  ASSERT_TRUE(h.until([&] { return part("reel_cover3")->opacity() == 100; }, 5 * 60));
  EXPECT_EQ(part("reel_cover2")->opacity(), 255);  // until the last reel stands
  for (int row = 0; row < 3; ++row) EXPECT_EQ(shown(2 + 5 * row), 65536 + row);
}

TEST_F(HoneyHollow, ThePrizeStaysLitUntilTheNextSpin) {
  const struct { int bucks, jackpot, lit; } spins[] = {{6, 0, 6}, {5, 1, 9}, {10, 0, 0}, {8, 0, 8}, {4, 0, 0}};
  for (const auto& s : spins) {
    answer({.pays = {{PayData::Bonus, 60, {7}, "\"bucks\":" + std::to_string(s.bucks)}},
            .more = "\"jackpot\":" + std::to_string(s.jackpot)});
    ASSERT_TRUE(hurry());
    for (int tier = 5; tier <= 9; ++tier) EXPECT_EQ(visible("win" + std::to_string(tier)), tier == s.lit) << s.bucks;
  }
}

}  // namespace
