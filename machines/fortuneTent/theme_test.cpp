// What only Fortune Tent does: the popup that follows its count, the choice of cards and their strips.
#include "machines/fortuneTent/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class FortuneTent : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("fortuneTent")); }

  void winBig(uint64_t lineBets) {
    answer({.pays = {{0, lineBets * kLineBet, {5, 6, 7}}}, .more = R"("bigwin":1)"});
    ASSERT_TRUE(reach(Step::Count));
  }
  std::string title() {
    std::string shown;
    for (const std::string stage : {"big", "super", "mega"})
      if (visible("bigWin/" + stage + "_win_title")) shown += stage;
    return shown;
  }
};

TEST_F(FortuneTent, ThePopupRisesWithTheCountAndClosesFifteenSecondsAfterIt) {
  const std::pair<uint64_t, std::string> cases[] = {{1200, "big super mega"}, {499, "big"}, {500, "big super"}};
  for (const auto& [multiple, titles] : cases) {
    winBig(multiple);
    std::string seen = title();
    ASSERT_TRUE(h.until(
        [&] {
          if (!seen.ends_with(title())) seen += " " + title();
          return visible("bigWin/line_bet_x_title");
        },
        60 * 60));
    EXPECT_EQ(seen, titles);
    EXPECT_EQ(text("bigWin/mulText"), std::to_string(multiple));
    seconds(14.8f);
    EXPECT_EQ(states.back(), Step::Count);
    seconds(1);
    EXPECT_FALSE(visible("bigWin"));
    ASSERT_TRUE(finish());
  }
}

TEST_F(FortuneTent, AHurriedMegaWinEndsOnItsOwnTitle) {
  winBig(1200);
  seconds(1);
  pressStop();
  seconds(2);
  EXPECT_TRUE(visible("bigWin"));
  EXPECT_EQ(title(), "mega");
  EXPECT_EQ(text("bigWin/coinText"), "12,000");
}

TEST_F(FortuneTent, WhoCollectsDuringTheCountSeesTheWholeSumGo) {
  winBig(1200);
  seconds(2);
  h.tap(part("bigWin/closeBtn"));
  EXPECT_EQ(text("bigWin/coinText"), "$ 12,000");
  EXPECT_TRUE(visible("bigWin"));
}

TEST_F(FortuneTent, ClosingDuringTheEntranceEndsTheSpinAndLeavesThePopupInPlace) {
  const float home = part("bigWin")->position().y;
  for (int round = 0; round < 3; ++round) {
    winBig(1200);
    seconds(0.4f);
    h.tap(part("bigWin/closeBtn"));
    seconds(2);  // it comes in first
    EXPECT_FALSE(visible("bigWin"));
    ASSERT_TRUE(finish());
    EXPECT_EQ(part("bigWin")->position().y, home);
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(FortuneTent, WithoutATouchTheShortestSeriesIsTaken) {
  answer({.scatters = {0, 2, 4}, .pays = {{PayData::Scatters, 0, {5, 7, 9}, R"("freegame":15)"}}});
  ASSERT_TRUE(reach(Step::Notice));
  seconds(11.8f);
  EXPECT_NE(machine->spin().getFreeSpinOption(), 5);
  seconds(1.5f);
  EXPECT_EQ(machine->spin().getFreeSpinOption(), 5);
  EXPECT_EQ(text("freeSpinDisplay/countText"), "5");
  EXPECT_FALSE(visible("left_logo"));
}

TEST_F(FortuneTent, TheSumOfASeriesWonWithAJackpotShowsItsAmountAndClosesItself) {
  answer({.scatters = {0, 2, 4},
          .pays = {{PayData::Scatters, 9000, {5, 7, 9}, R"("freegame":5)"}},
          .more = R"("jackpot":1,"bigwin":1)"});
  ASSERT_TRUE(finish());
  for (int index = 1; index <= 5; ++index) answer({.freeSpins = 5, .freeIndex = index});
  ASSERT_TRUE(h.until([&] { return visible("bigWin"); }, 120 * 60));
  EXPECT_EQ(text("bigWin/coinText"), "9,000");
  seconds(16);
  EXPECT_FALSE(visible("bigWin"));
}

TEST_F(FortuneTent, TheSumOfASeriesIsCountedInItsPopupAlsoForWhoHasHurried) {
  answer({.scatters = {0, 2, 4},
          .pays = {{PayData::Scatters, 9000, {5, 7, 9}, R"("freegame":5)"}},
          .more = R"("bigwin":1)"});
  ASSERT_TRUE(finish());
  for (int index = 1; index <= 5; ++index) answer({.freeSpins = 5, .freeIndex = index});
  ASSERT_TRUE(h.until([&] { return visible("congratulation"); }, 120 * 60));
  pressStop();
  ASSERT_TRUE(h.until([&] { return visible("bigWin"); }, 20 * 60));
  seconds(1);
  EXPECT_NE(text("bigWin/coinText"), "$ 0");
}

// With the free spin before it the sum would reach the next title.
TEST_F(FortuneTent, ABigWinInAFreeSpinEndsOnItsOwnCoins) {
  answer({.scatters = {0, 2, 4}, .pays = {{PayData::Scatters, 0, {5, 7, 9}, R"("freegame":5)"}}});
  ASSERT_TRUE(finish());
  answer({.pays = {{0, 290, {5, 6, 7}}}, .freeSpins = 5, .freeIndex = 1});
  ASSERT_TRUE(finish());
  answer({.pays = {{0, 9900, {5, 6, 7}}}, .freeSpins = 5, .freeIndex = 2, .more = R"("bigwin":1)"});
  ASSERT_TRUE(h.until([&] { return visible("bigWin/line_bet_x_title"); }, 60 * 60));
  EXPECT_EQ(text("bigWin/coinText"), "9,900");
  EXPECT_EQ(text("bigWin/mulText"), "990");
  EXPECT_EQ(title(), "super");
}

TEST_F(FortuneTent, AStripShowsNoWildBeyondItsOffer) {
  const std::pair<int, int> cases[] = {{15, 1024}, {10, 2048}, {5, 4096}, {20, 1024}, {12, 2048}, {3, 4096}};
  for (const auto& [spins, strongest] : cases)
    EXPECT_EQ(std::ranges::max(DaduDovi::freeSpinStrip(spins)), strongest) << spins;
}

}  // namespace
