// Lost City: which reels are teased, how long wilds wait, and how a series ends.
#include "machines/lostCity/theme.h"

#include "tests/machines/machine_test.h"

namespace {

using LostCity = ThemeTest;

constexpr int kShutWild = 131072;

TEST_F(LostCity, ScattersCountWhileThreeArePossible) {
  ASSERT_TRUE(enter("lostCity"));
  const struct {
    std::vector<int> scatters, sizes;
    std::vector<bool> landing;
  } rows[] = {{{0, 1}, {17, 23, 46, 69, 92}, {true, true, false, false, false}},
              {{2, 3}, {17, 23, 29, 35, 58}, {false, false, true, true, false}},
              {{0, 4}, {17, 23, 29, 35, 41}, {true, false, false, false, false}},
              {{3}, {17, 23, 29, 35, 41}, {false, false, false, false, false}}};
  for (const auto& row : rows) {
    answer({.scatters = row.scatters});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().reelSpinSizes, row.sizes);
    EXPECT_EQ(machine->plan().scatterAnimationReels, row.landing);
  }
}

TEST_F(LostCity, EachFurtherWildReelOfAFreeSpinWaitsLonger) {
  const struct {
    int freeIndex;
    std::map<int, int> cells;
    std::array<int, 5> levels;
  } rows[] = {{1, {{1, 1024}, {3, 8192}}, {0, 3, 0, 4, 0}},
              {1, {{0, 16384}, {5, 65536}, {2, 1024}}, {2, 0, 3, 0, 0}},
              {1, {{1, 65536}, {2, 65536}, {3, 65536}, {4, 65536}}, {0, 4, 5, 6, 6}},
              {0, {{1, 1024}}, {}}};
  for (const auto& row : rows) {
    const auto* city = static_cast<CityOfGold*>(enter("lostCity"));
    ASSERT_TRUE(city);
    answer({.cells = row.cells, .freeSpins = 5, .freeIndex = row.freeIndex});
    ASSERT_TRUE(reach(Step::Result));
    for (int reel = 0; reel < 5; ++reel) EXPECT_EQ(city->wildLevel(reel), row.levels[reel]) << reel;
    for (const auto& [cell, id] : row.cells) EXPECT_EQ(shown(cell), id);
  }
}

TEST_F(LostCity, StopDoesNotCutAWaitShort) {
  ASSERT_TRUE(enter("lostCity"));
  answer({.cells = {{7, 32768}}, .freeSpins = 5, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Reels));
  const ReelView& reel = *machine->getReelView(2);
  ASSERT_TRUE(h.until([&] { return reel.state() == ReelView::Stopping; }, 600));
  for (int frame = 0; frame < 90; ++frame) {  // of 62 + 30
    pressStop();
    h.frames(1);
  }
  EXPECT_EQ(shown(7), kShutWild);
  EXPECT_FALSE(reel.isComplete());
  h.frames(8);
  EXPECT_EQ(shown(7), 32768);
  EXPECT_TRUE(reel.isComplete());
}

TEST_F(LostCity, TheTeaseMovesOnWhileAWildWaits) {
  ASSERT_TRUE(enter("lostCity"));
  answer({.cells = {{1, 65536}}, .scatters = {0, 1}, .freeSpins = 5, .freeIndex = 1});
  ASSERT_TRUE(h.until([&] { return visible("accel_2"); }, 600));
  EXPECT_FALSE(machine->getReelView(1)->isComplete());
}

TEST_F(LostCity, TheSumOfASeriesChoosesItsLastPopup) {
  const std::pair<uint64_t, std::string> rows[] = {
      {0, "completeLayer"}, {kBet - 1, "congratulation/TotalTitle"}, {kBet, "congratulation/CongTitle"}};
  for (const auto& [win, face] : rows) {
    ASSERT_TRUE(enter("lostCity"));
    TestAnswer last = {.freeSpins = 1, .freeIndex = 1};
    if (win > 0) last.pays = {{0, win, {5, 6, 7}}};
    answer(last);
    ASSERT_TRUE(reach(Step::Summary));
    seconds(1);
    EXPECT_EQ(visible("congratulation"), win > 0);
    EXPECT_TRUE(visible(face)) << win;
    EXPECT_FALSE(win > 0 && visible("congratulation/TotalTitle") && visible("congratulation/CongTitle"));
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(LostCity, ASeriesWithoutAWinEndsWithoutItsPopupToo) {
  ASSERT_TRUE(enter("lostCity"));
  part("completeLayer")->removeFromParent();
  answer({.freeSpins = 1, .freeIndex = 1});
  EXPECT_TRUE(finish());
}

}  // namespace
