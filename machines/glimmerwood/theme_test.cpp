// What only Glimmerwood does: the stages of a multiplied win, and symbols that come back to full strength.
#include "tests/machines/machine_test.h"

namespace {

constexpr int kTimes1 = 8192, kTimes2 = 16384, kTimes3 = 32768, kTimes5 = 131072;

class Glimmerwood : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("glimmerwood")); }

  // What the win field counts to, one after the other, until the spin is over.
  std::vector<uint64_t> stages() {
    std::vector<uint64_t> seen;
    EXPECT_TRUE(reach(Step::Count));
    for (int frame = 0; frame < 1200 && machine->spinActive(); ++frame, h.frames(1))
      if (seen.empty() || seen.back() != room.win) seen.push_back(room.win);
    return seen;
  }

  static TestPay middleLine(uint64_t coins, int plain) {
    return {0, coins, {5, 6, 7, 8}, R"("oripay":)" + std::to_string(plain)};
  }
};

TEST_F(Glimmerwood, EachMultiplyingWildInAPayIsOneStage) {
  const struct {
    std::map<int, int> wilds;
    TestPay pay;
    std::vector<uint64_t> stages;
  } cases[] = {{{{6, kTimes3}}, middleLine(30, 10), {15, 30}},
               {{{6, kTimes2}, {8, kTimes5}}, middleLine(100, 10), {10, 20, 100}},
               {{{6, kTimes1}, {2, kTimes5}}, middleLine(40, 40), {40}},
               {{{6, kTimes3}}, middleLine(30, 0), {30}},
               {{{6, kTimes2}, {8, kTimes5}}, middleLine(50, 9000), {25, 50}}};  // never more than was won
  for (const auto& one : cases) {
    answer({.cells = one.wilds, .pays = {one.pay}});
    EXPECT_EQ(stages(), one.stages);
    EXPECT_EQ(coins(), balance);
    EXPECT_FALSE(room.blocked);
  }
}

TEST_F(Glimmerwood, StagesOfAFreeSpinAddToTheSeries) {
  answer({.scatters = {0, 2, 4}, .pays = {{PayData::Scatters, 60, {5, 7, 9}}}, .freeSpins = 7});
  ASSERT_TRUE(finish());
  answer({.cells = {{6, kTimes3}}, .pays = {middleLine(30, 10)}, .freeSpins = 7, .freeIndex = 1});
  EXPECT_EQ(stages(), (std::vector<uint64_t>{75, 90}));
  EXPECT_EQ(machine->getTotalWinCoin(), 90u);
}

TEST_F(Glimmerwood, TheMachinesNameDoesNotStandBehindTheCounterOfASeries) {
  EXPECT_TRUE(visible("main_title"));
  answer({.scatters = {0, 2, 4}, .pays = {{PayData::Scatters, 60, {5, 7, 9}}}, .freeSpins = 7});
  ASSERT_TRUE(finish());
  EXPECT_TRUE(visible("freeSpinDisplay"));
  EXPECT_FALSE(visible("main_title"));
}

TEST_F(Glimmerwood, StopSkipsTheStagesAndTheNextSpinClearsTheReels) {
  answer({.cells = {{5, 1}, {6, kTimes3}}, .pays = {middleLine(30, 10)}});
  ASSERT_TRUE(reach(Step::Count));
  seconds(1.5f);
  EXPECT_TRUE(room.blocked);
  EXPECT_EQ(room.win, 15u);
  EXPECT_EQ(machine->symbolNode(0)->opacity(), 100);
  EXPECT_TRUE(machine->symbolNode(6)->child("multiply_wild_x3"));
  pressStop();
  pressStop();
  seconds(0.4f);
  EXPECT_FALSE(room.blocked);
  EXPECT_EQ(coins(), balance);
  ASSERT_TRUE(finish());
  EXPECT_EQ(room.count("stop"), 1);
  answer({.cells = {{6, kTimes3}}});
  ASSERT_TRUE(finish());
  EXPECT_FALSE(machine->symbolNode(6)->child("multiply_wild_x3"));
  for (int cell = 0; cell < 15; ++cell) EXPECT_EQ(machine->symbolNode(cell)->opacity(), 255) << cell;
}

}  // namespace
