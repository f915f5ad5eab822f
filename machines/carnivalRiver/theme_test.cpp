// Carnival River: how far the reels roll, and what a sequence of respins costs and shows.
#include "tests/machines/machine_test.h"

namespace {

class CarnivalRiverTest : public ThemeTest {
 protected:
  const std::vector<int> plain = std::vector(15, 8);
  const std::vector<int>& lengths() { return machine->plan().reelSpinSizes; }
};

TEST_F(CarnivalRiverTest, WildsAndScattersTeaseTheReelsAfterThem) {
  ASSERT_TRUE(enter("carnivalRiver"));
  const std::pair<std::map<int, int>, std::vector<int>> cases[] = {{{}, {19, 25, 31, 37, 43}},
                                                                   {{{1, 256}}, {19, 25, 58, 91, 97}},
                                                                   {{{2, 256}}, {19, 25, 31, 64, 70}},
                                                                   {{{1, 512}}, {19, 25, 58, 64, 70}},
                                                                   {{{2, 512}}, {19, 25, 31, 37, 43}}};
  for (const auto& [cells, expected] : cases) {
    answer({.symbols = plain, .cells = cells});
    ASSERT_TRUE(reach(10));
    EXPECT_EQ(lengths(), expected);
    ASSERT_TRUE(hurry());
  }
}

TEST_F(CarnivalRiverTest, RespinsAreFreeHoldTheirReelsAndSumTheirWins) {
  ASSERT_TRUE(enter("carnivalRiver"));
  answer({.symbols = plain,
          .cells = {{1, 256}, {3, 256}},
          .pays = {{0, 50, {5, 6, 7}}},
          .freeSpins = 1,
          .more = R"("respin":1)"});
  ASSERT_TRUE(reach(5000));
  ASSERT_TRUE(finish());
  EXPECT_FALSE(machine->isNewRequest());

  answer({.symbols = plain, .pays = {{0, 70, {5, 6, 7}}}, .freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(reach(10));
  EXPECT_EQ(lengths(), (std::vector{19, 19, 52, 52, 58}));
  EXPECT_EQ(coins(), kCoins - kBet + 50);
  EXPECT_FALSE(part("reel3_ani")->children().empty());
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->getTotalWinCoin(), 120u);

  answer({.symbols = plain});
  ASSERT_TRUE(finish());
  EXPECT_TRUE(part("reel3_ani")->children().empty());
  EXPECT_EQ(coins(), balance);
}

TEST_F(CarnivalRiverTest, TheLastRespinShowsTheSumAsABigWin) {
  ASSERT_TRUE(enter("carnivalRiver"));
  answer({.symbols = plain, .pays = {{0, 900, {5, 6, 7}}}, .freeSpins = 1, .more = R"("respin":1)"});
  ASSERT_TRUE(finish());
  answer({.symbols = plain, .pays = {{0, 10, {5, 6, 7}}}, .freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(reach(40));
  seconds(8);
  EXPECT_TRUE(visible("bigWin/bigwin"));
  EXPECT_EQ(text("bigWin/coinText"), "$ 910");
}

}  // namespace
