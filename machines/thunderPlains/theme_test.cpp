// What only Thunder Plains does: which cells the herd turns, and how often it runs.
#include "machines/thunderPlains/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class ThunderPlains : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("thunderPlains")); }

  int runsUntilThePays() {
    int runs = 0;
    float side = 0;
    EXPECT_TRUE(h.until(
        [&] {
          const float now = visible("buffaloMotion") ? part("buffaloMotion")->scale().x : side;
          runs += std::exchange(side, now) != now;
          return std::ranges::count(states, Step::Pays) > 0;
        },
        30 * 60));
    return runs;
  }
};

TEST_F(ThunderPlains, TheHerdTurnsEveryListedCellAndComesBackOnlyForABigWinOfSix) {
  const struct {
    int turns;
    bool big;
    int runs;
  } cases[] = {{0, true, 0}, {5, true, 1}, {6, false, 1}, {6, true, 2}, {15, true, 2}};
  for (const auto& c : cases) {
    std::string list = c.turns > 0 ? "16384" : "1";
    for (int cell = 1; cell < 15; ++cell) list += cell < c.turns ? ",8192" : ",1";
    answer({.pays = {{0, c.big ? 900u : 40u, {5, 6, 7}}}, .more = "\"freewheel\":[" + list + "]"});
    EXPECT_EQ(runsUntilThePays(), c.runs) << c.turns;
    for (int cell = 0; cell < c.turns; ++cell) EXPECT_EQ(shown(cell), cell == 0 ? 16384 : 8192) << c.turns;
    EXPECT_FALSE(visible("buffaloMotion"));
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(ThunderPlains, BrokenListsBringNoStampede) {
  for (const char* list : {"[]", R"(["8192"])", "[1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,8192]"}) {
    answer({.more = std::string(R"("freewheel":)") + list});
    EXPECT_EQ(runsUntilThePays(), 0) << list;
    ASSERT_TRUE(finish());
  }
}

}  // namespace
