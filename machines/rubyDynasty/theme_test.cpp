// What only Ruby Dynasty does: its jackpot lights, the cascade along a line, and the short pay cycle of a series.
#include "machines/rubyDynasty/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class RubyDynasty : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("rubyDynasty")); }

  std::vector<int> litCells() {
    std::vector<int> cells;
    for (int cell = 0; cell < 15; ++cell) {
      const auto* sprite = dynamic_cast<engine::Sprite*>(machine->symbolNode(cell));
      if (sprite->frame() == engine::animations().get(machine->symbolName(cell))->frames().back().get())
        cells.push_back(cell);
    }
    return cells;
  }
};

TEST_F(RubyDynasty, OnlyTheWonJackpotIsLit) {
  const struct { int line, bucks, jackpot, lit; } spins[] = {{-2, 6, 0, 6}, {-2, 3, 0, 0}, {-2, 3, 1, 9}, {0, 6, 1, 0}};
  for (const auto& s : spins) {
    answer({.pays = {{s.line, 60, {5, 6, 7}, "\"bucks\":" + std::to_string(s.bucks)}},
            .more = "\"jackpot\":" + std::to_string(s.jackpot)});
    ASSERT_TRUE(reach(Step::Count));
    ASSERT_TRUE(hurry());
    for (int level = 5; level <= 9; ++level) {
      EXPECT_EQ(visible(numbered("jackpotAni%d", level)), level == s.lit) << s.bucks << " at " << level;
      EXPECT_EQ(visible(numbered("jackpotText%d", level)), level != s.lit) << s.bucks << " at " << level;
    }
  }
}

TEST_F(RubyDynasty, ALineLightsUpReelByReelAndGoesOutAtOnce) {
  answer({.pays = {{0, 20, {2, 4, 6, 8, 10}}}});
  ASSERT_TRUE(reach(Step::Pays));
  std::vector<std::vector<int>> seen;
  for (int frame = 0; frame < 50; ++frame, h.frames(1))
    if (seen.empty() || seen.back() != litCells()) seen.push_back(litCells());
  EXPECT_EQ(seen, (std::vector<std::vector<int>>{{}, {10}, {6, 10}, {2, 6, 10}, {2, 6, 8, 10}, {2, 4, 6, 8, 10}, {}}));
}

TEST_F(RubyDynasty, ThePayCycleEndsAfterOnePassOnlyInASeries) {
  for (const int freeIndex : {0, 1}) {
    answer({.pays = {{0, 20, {5, 6, 7}}, {1, 10, {0, 1, 2}}}, .freeSpins = freeIndex * 5, .freeIndex = freeIndex});
    ASSERT_TRUE(reach(Step::Pays));
    seconds(6);  // time for a third pay
    EXPECT_EQ(machine->payCycle.shown(), freeIndex == 0 ? 0 : 1);
  }
}

}  // namespace
