// Cinder Forge: scatters that can still make a line, and the three ends of a series.
#include "tests/machines/machine_test.h"

namespace {

using CinderForge = ThemeTest;

TEST_F(CinderForge, ScattersTeaseOnlyOnALine) {
  ASSERT_TRUE(enter("cinderForge"));
  const struct {
    std::array<int, 3> rows;  // of each reel's scatter
    std::vector<bool> landing;
  } cases[] = {{{1, 1, 1}, {true, true, true}},
               {{1, 3, 3}, {true, false, false}},
               {{3, 2, 1}, {true, true, true}},
               {{3, 2, 2}, {true, true, false}},
               {{0, 2, 2}, {false, false, false}}};
  for (const auto& [rows, landing] : cases) {
    answer({.cells = {{rows[0] * 3, 64}, {rows[1] * 3 + 1, 64}, {rows[2] * 3 + 2, 64}}});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().scatterAnimationReels, landing);
    EXPECT_EQ(machine->plan().size(2), landing[1] ? 59 : 29);
  }
}

TEST_F(CinderForge, TheSummaryComparesTheSeriesWithTheBet) {
  const std::pair<uint64_t, std::string> rows[] = {{0, "completed"}, {kBet, "total"}, {kBet + 1, "title"}};
  for (const auto& [win, face] : rows) {
    ASSERT_TRUE(enter("cinderForge"));
    answer({.freeSpins = 1});
    ASSERT_TRUE(hurry());
    answer({.pays = win ? std::vector<TestPay>{{0, win, {6, 7, 8}}} : std::vector<TestPay>(),
            .freeSpins = 1,
            .freeIndex = 1});
    ASSERT_TRUE(reach(Step::Summary));
    seconds(2);
    for (const std::string name : {"completed", "total", "title"})
      EXPECT_EQ(visible("congratulation/" + name), name == face) << win;
    h.tap(part(win ? "congratulation/closeBtn" : "congratulation/completed/okBtn"));
    seconds(3);
    EXPECT_FALSE(machine->spinActive()) << win;
    EXPECT_EQ(coins(), balance);
  }
}

}  // namespace
