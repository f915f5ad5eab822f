// What only Blush Lounge does: its winner lights and its blurred strips.
#include "machines/blushLounge/theme.h"

#include "slot/core/reels/batch_reel.h"
#include "tests/machines/machine_test.h"

using BlushLoungeTest = ThemeTest;

TEST_F(BlushLoungeTest, AWinnerLightTakesItsFiguresPlaceUntilTheNextSpin) {
  ASSERT_TRUE(enter("blushLounge"));
  const struct { int bucks, jackpot, lit; } cases[] = {{6, 0, 6}, {3, 0, 0}, {3, 1, 9}, {5, 0, 5}};
  for (const auto& c : cases) {
    answer({.pays = {{PayData::Bonus, 90, {4}, "\"bucks\":" + std::to_string(c.bucks)}},
            .more = "\"jackpot\":" + std::to_string(c.jackpot)});
    ASSERT_TRUE(reach(Step::Count));
    ASSERT_TRUE(hurry());
    for (int level = 5; level <= 9; ++level) {
      EXPECT_EQ(visible("winner" + std::to_string(level)), level == c.lit) << c.bucks;
      EXPECT_EQ(visible("jackpotText" + std::to_string(level)), level != c.lit) << c.bucks;
    }
  }
}

TEST_F(BlushLoungeTest, TheTeasedReelIsSharpInItsLastThirdAndAllLandSharp) {
  ASSERT_TRUE(enter("blushLounge"));
  answer({.scatters = {0, 1}});
  ASSERT_TRUE(reach(Step::Reels));
  const auto strip = [&](int reel) { return static_cast<BatchReel*>(machine->getReelView(reel))->strip(); };
  ASSERT_EQ(strip(2).size(), 116u);
  for (int i = 0; i < 111; ++i) EXPECT_EQ(strip(2)[i] < SymbolArt::kBlurred, i >= 1 && i <= 37) << i;
  EXPECT_GT(strip(0)[2], SymbolArt::kBlurred);
  ASSERT_TRUE(reach(Step::Result));
  for (int cell = 0; cell < 9; ++cell) EXPECT_EQ(shown(cell), machine->spin().getSymbol(cell % 3, cell / 3)) << cell;
}
