// Eagle Fair: how far the nine reels roll, and what respins cost, pay and put off.
#include "tests/machines/machine_test.h"

namespace {

class EagleFairTest : public ThemeTest {
 protected:
  static std::vector<int> eaglesOn(const std::vector<int>& cells) {
    std::vector<int> symbols(9, 8);
    for (const int cell : cells) symbols[cell] = 128;
    return symbols;
  }
  // The nth result of a series, which a respin follows.
  void respin(int n, const std::vector<int>& eagles, std::vector<TestPay> pays = {}) {
    answer({.symbols = eaglesOn(eagles),
            .pays = std::move(pays),
            .freeSpins = n + 1,
            .freeIndex = n,
            .more = R"("numwheel":14,"freewheel":[1,2,3,4])"});
  }
  const std::vector<int>& lengths() { return machine->plan().reelSpinSizes; }
};

TEST_F(EagleFairTest, TheLastWindowIsTeasedWhenItCanCompleteSomething) {
  ASSERT_TRUE(enter("eagleFair"));
  const std::pair<std::map<int, int>, int> cases[] = {{{{0, 512}, {8, 512}}, 78},
                                                      {{{0, 512}, {4, 512}}, 115},
                                                      {{{1, 128}, {2, 128}, {8, 128}}, 78},
                                                      {{{1, 128}, {2, 128}, {3, 128}}, 115}};
  for (const auto& [cells, last] : cases) {
    answer({.symbols = eaglesOn({}), .cells = cells});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(lengths(), (std::vector{14, 22, 30, 38, 46, 54, 62, 70, last}));
    ASSERT_TRUE(hurry());
  }
}

TEST_F(EagleFairTest, RespinsAreFreeKeepTheirEaglesAndSumTheirWins) {
  ASSERT_TRUE(enter("eagleFair"));
  respin(0, {0, 3}, {{0, 50, {4, 5, 6}}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), kCoins - kBet + 50);
  EXPECT_FALSE(machine->isNewRequest());

  respin(1, {0, 3, 7});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(lengths(), (std::vector{3, 11, 19, 22, 27, 35, 43, 51, 59}));
  EXPECT_EQ(coins(), kCoins - kBet + 50);
  ASSERT_TRUE(finish());

  answer({.symbols = eaglesOn({0, 3, 7}), .pays = {{0, 70, {4, 5, 6}}}, .freeSpins = 2, .freeIndex = 2});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(lengths(), (std::vector{3, 11, 19, 22, 27, 35, 43, 46, 88}));
  EXPECT_FALSE(part("stickyLayer/sticky_7")->children().empty()) << "the new eagle covers its rolling reel";
  ASSERT_TRUE(finish());
  EXPECT_TRUE(part("stickyLayer/sticky_7")->children().empty());
  EXPECT_EQ(machine->getTotalWinCoin(), 120u);
  EXPECT_EQ(coins(), balance);
  EXPECT_TRUE(machine->isNewRequest());
}

TEST_F(EagleFairTest, FreeSpinsWonInARespinAreAnnouncedAfterTheLast) {
  ASSERT_TRUE(enter("eagleFair"));
  respin(0, {1, 2, 3, 5}, {{PayData::Scatters, 0, {0, 4, 8}}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(std::ranges::count(states, Step::Notice), 0);
  answer({.symbols = eaglesOn({1, 2, 3, 5}), .freeSpins = 11, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Notice));
  seconds(4);
  EXPECT_TRUE(visible("freeSpinNotice/actor/spin_10"));
  EXPECT_FALSE(visible("freeSpinNotice/actor/spin_7"));
}

}  // namespace
