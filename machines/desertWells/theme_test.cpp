// Respins with their held reels and coins, the nudge, and how far teased reels roll.
#include "tests/machines/machine_test.h"

namespace {

constexpr int kWild = 512;

class DesertWellsTest : public ThemeTest {
 protected:
  void respin(const TestAnswer& a) {
    if (a.freeIndex == 0) balance += kBet;
    answer(a);
  }
};

TEST_F(DesertWellsTest, ARespinHoldsTheWildReelsCostsNothingAndPaysAtItsEnd) {
  ASSERT_TRUE(enter("desertWells"));
  answer({.cells = {{1, kWild}, {6, 256}, {8, kWild}}, .pays = {{0, 40, {5, 6, 7}}}, .more = R"("respin":1)"});
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), kCoins - kBet);
  EXPECT_FALSE(machine->isNewRequest());

  respin({.cells = {{1, kWild}, {6, 128}, {8, kWild}}, .pays = {{0, 60, {5, 6, 7}}}});
  ASSERT_TRUE(reach(Step::Respin));
  pressStop();
  EXPECT_FALSE(machine->forceStopped());
  EXPECT_EQ(text("wildMultiplierLayer/bmMultiplier"), "2x");
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{23, 0, 33, 0, 44}));
  EXPECT_EQ(coins(), kCoins - kBet);
  ASSERT_TRUE(finish());
  EXPECT_EQ(states,
            (std::vector<int>{Step::Begin, Step::Respin, Step::Launch, Step::Reels, Step::Result, Step::Pays,
                              Step::Bonus, Step::Count, Step::Counted, Step::LevelUp, Step::Pause, Step::Finished}));
  EXPECT_EQ(shown(6), 256);
  EXPECT_EQ(machine->getTotalWinCoin(), 100u);
  EXPECT_EQ(coins(), balance);
  EXPECT_TRUE(machine->isNewRequest());
}

TEST_F(DesertWellsTest, EveryRespinOfTheLastFreeSpinIsInTheSumOfTheSeries) {
  ASSERT_TRUE(enter("desertWells"));
  const std::map<int, int> wilds = {{1, kWild}, {2, kWild}};
  answer({.scatters = {1, 2, 3}, .pays = {{PayData::Scatters, 60, {6, 7, 8}}}, .freeSpins = 1});
  for (const char* more : {R"("respin":1)", R"("respin":1)", ""})
    answer({.cells = wilds, .pays = {{1, 20, {0, 1, 2}}}, .freeSpins = 1, .freeIndex = 1, .more = more});
  ASSERT_TRUE(hurry());
  EXPECT_EQ(text("congratulation/btCoin"), "$ 120");
  EXPECT_EQ(coins(), balance);
  EXPECT_FALSE(visible("wildMultiplierLayer"));
  EXPECT_FALSE(visible("freeSpinDisplay"));
}

TEST_F(DesertWellsTest, ABigWinInARespinDoesNotHaltTheSeries) {
  ASSERT_TRUE(enter("desertWells"));
  answer({.scatters = {1, 2, 3}, .pays = {{PayData::Scatters, 60, {6, 7, 8}}}, .freeSpins = 2});
  answer({.cells = {{1, kWild}, {2, kWild}}, .freeSpins = 2, .freeIndex = 1, .more = R"("respin":1)"});
  answer({.pays = {{1, 900, {0, 1, 2}}}, .freeSpins = 2, .freeIndex = 1});
  answer({.freeSpins = 2, .freeIndex = 2});
  ASSERT_TRUE(h.until([this] { return machine->spin().getState() == Step::Respin; }, 90 * 60));
  ASSERT_TRUE(h.until([this] { return machine->spin().getFreeIndex() == 2; }, 40 * 60));
}

TEST_F(DesertWellsTest, FullReelsStopShortAndAreNudgedBeforeThePays) {
  ASSERT_TRUE(enter("desertWells"));
  answer({.cells = {{1, kWild}, {6, kWild}, {11, kWild}, {3, kWild}, {8, kWild}, {13, kWild}}});
  ASSERT_TRUE(reach(Step::Result));
  EXPECT_EQ(shown(11), kWild);
  EXPECT_FALSE(shown(1) == kWild && shown(6) == kWild);
  ASSERT_TRUE(reach(Step::Pays));
  for (const int cell : {1, 6, 11, 3, 8, 13}) EXPECT_EQ(shown(cell), kWild) << cell;
}

TEST_F(DesertWellsTest, OnlyScattersInARowFromTheSecondReelLengthenTheSpin) {
  const std::pair<std::vector<int>, std::vector<int>> cases[] = {
      {{2, 3}, {23, 33, 44, 55, 66}}, {{1, 3}, {23, 33, 70, 82, 92}}, {{1, 2}, {23, 33, 70, 104, 118}}};
  ASSERT_TRUE(enter("desertWells"));
  for (const auto& [scatters, lengths] : cases) {
    answer({.scatters = scatters});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().reelSpinSizes, lengths);
  }
}

}  // namespace
