// What only Blush Lounge does: its winner lights.
#include "machines/blushLounge/theme.h"

#include "tests/machines/machine_test.h"

using BlushLoungeTest = ThemeTest;

TEST_F(BlushLoungeTest, AWinnerLightTakesItsFiguresPlaceUntilTheNextSpin) {
  ASSERT_TRUE(enter("blushLounge"));
  const struct { int bucks, jackpot, lit; } cases[] = {{6, 0, 6}, {3, 0, 0}, {3, 1, 9}, {5, 0, 5}};
  for (const auto& c : cases) {
    answer({.pays = {{-2, 90, {4}, "\"bucks\":" + std::to_string(c.bucks)}},
            .more = "\"jackpot\":" + std::to_string(c.jackpot)});
    ASSERT_TRUE(reach(40));
    ASSERT_TRUE(hurry());
    for (int level = 5; level <= 9; ++level) {
      EXPECT_EQ(visible("winner" + std::to_string(level)), level == c.lit) << c.bucks;
      EXPECT_EQ(visible("jackpotText" + std::to_string(level)), level != c.lit) << c.bucks;
    }
  }
}
