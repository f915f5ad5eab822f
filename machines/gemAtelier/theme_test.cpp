// What only Gem Atelier does: its tease, the order of its line pictures, and the big win that counts in its popup.
#include "machines/gemAtelier/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class GemAtelier : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("gemAtelier")); }

  std::string lines() const {
    std::string numbers;
    for (int n = 1; n <= 9; ++n)
      if (visible(numbered("payLineLayer/ReelLine%d", n))) numbers += std::to_string(n);
    return numbers;
  }
};

TEST_F(GemAtelier, TwoScattersInPlayBeforeTheLastReelTeaseItAlone) {
  const struct {
    std::map<int, int> cells;
    int lastLength;
    bool landing;
  } cases[] = {{{{3, 512}, {7, 512}}, 61, true},
               {{{3, 512}, {9, 512}}, 61, true},
               {{{4, 512}, {10, 512}}, 61, false},
               {{{7, 512}, {8, 512}}, 31, false},
               {{{0, 512}, {13, 512}}, 31, false}};
  for (const auto& c : cases) {
    answer({.cells = c.cells});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{21, 26, c.lastLength}));
    EXPECT_EQ(machine->plan().lands(2), c.landing);
    ASSERT_TRUE(finish());
  }
}

TEST_F(GemAtelier, AllLinesShowThenEachPayFromTheOneOnNoLine) {
  answer({.pays = {{2, 10, {9, 10, 11}}, {PayData::Scatters, 10, {3}}, {0, 10, {6, 7, 8}}}});
  ASSERT_TRUE(reach(Step::Pays));
  seconds(0.5f);
  for (const char* now : {"13", "", "1", "3", ""}) {
    EXPECT_EQ(lines(), now);
    seconds(2);
  }
  answer();
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(lines(), "");
}

TEST_F(GemAtelier, ABigWinClosedEarlyShowsItsWholeAmountAtOnce) {
  for (const float after : {0.05f, 1.0f}) {  // in its entrance, and while it counts
    answer({.pays = {{0, 9000, {6, 7, 8}}}});
    ASSERT_TRUE(reach(Step::Count));
    seconds(after);
    EXPECT_TRUE(visible("bigWin"));
    EXPECT_FALSE(visible("topLayer"));
    EXPECT_NE(text("bigWin/coinText"), "9,000");
    pressStop();
    seconds(0.2f);  // it comes in first
    EXPECT_EQ(text("bigWin/coinText"), "9,000");
    EXPECT_EQ(room.win, 9000u);
    ASSERT_TRUE(finish());
    EXPECT_TRUE(visible("topLayer"));
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(GemAtelier, AJackpotInASeriesIsCountedOnTopOfItsSum) {
  answer({.freeSpins = 2});
  ASSERT_TRUE(hurry());
  answer({.pays = {{0, 50, {6, 7, 8}}}, .freeSpins = 2, .freeIndex = 1});
  ASSERT_TRUE(hurry());
  answer({.pays = {{0, 9000, {6, 7, 8}}}, .freeSpins = 2, .freeIndex = 2, .more = R"("jackpot":1)"});
  ASSERT_TRUE(h.until([&] { return visible("jackpot"); }, 1200));
  EXPECT_EQ(room.countedFrom, 50u);
}

}  // namespace
