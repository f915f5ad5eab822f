// What only Reef Radio does: five dials, and copies of the winning symbols.
#include "machines/reefRadio/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class ReefRadio : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("reefRadio")); }

  std::vector<int> copies() {
    std::vector<int> cells;
    for (int cell = 0; cell < 15; ++cell)
      if (!part("payReels/reelPay" + std::to_string(cell % 5) + "/row" + std::to_string(cell / 5))->children().empty())
        cells.push_back(cell);
    return cells;
  }
};

TEST_F(ReefRadio, OnlyTheWonDialIsLit) {
  const struct {
    int line, bucks, jackpot, lit;
  } spins[] = {{-2, 7, 0, 7}, {-2, 3, 0, 0}, {-2, 6, 1, 9}, {0, 6, 1, 0}, {-2, 5, 0, 5}, {-2, 12, 0, 0}};
  for (const auto& s : spins) {
    answer({.pays = {{s.line, 60, {5, 6, 7}, "\"bucks\":" + std::to_string(s.bucks)}},
            .more = "\"jackpot\":" + std::to_string(s.jackpot)});
    ASSERT_TRUE(reach(Step::Count));
    h.frames(2);
    for (int tier = 5; tier <= 9; ++tier) {
      EXPECT_EQ(visible(numbered("win%d", tier)), tier == s.lit) << s.bucks << " at " << tier;
      EXPECT_EQ(visible(numbered("jackpot%d", tier)), tier != s.lit) << s.bucks << " at " << tier;
    }
    ASSERT_TRUE(hurry());
  }
}

TEST_F(ReefRadio, CopiesStandInForWinningSymbolsUntilTheNextSpin) {
  answer({.pays = {{0, 20, {5, 6, 7}}, {1, 10, {0, 1, 7}}}});
  ASSERT_TRUE(reach(Step::Count));
  EXPECT_EQ(copies(), (std::vector{0, 1, 5, 6, 7}));
  EXPECT_FALSE(machine->symbolNode(7)->visible());
  ASSERT_TRUE(hurry());
  answer({});
  ASSERT_TRUE(reach(Step::Result));
  EXPECT_TRUE(copies().empty());
  for (int cell = 0; cell < 15; ++cell) EXPECT_TRUE(machine->symbolNode(cell)->visible()) << cell;
}

}  // namespace
