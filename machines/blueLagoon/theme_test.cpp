// Blue Lagoon: how far its scatters lengthen the reels, and which wilds burst.
#include "base/numbers.h"
#include "slot/core/pays/win_stage.h"
#include "tests/machines/machine_test.h"

namespace {

using BlueLagoon = ThemeTest;

TEST_F(BlueLagoon, TwoScattersLengthenTheReelsAfterThem) {
  const std::pair<std::vector<int>, std::vector<int>> cases[] = {{{0, 1}, {18, 24, 92, 160, 167}},
                                                                 {{0, 2}, {18, 24, 30, 98, 105}},
                                                                 {{1, 3}, {18, 24, 30, 36, 43}},
                                                                 {{0}, {18, 24, 30, 36, 42}}};
  ASSERT_TRUE(enter("blueLagoon"));
  for (const auto& [scatters, lengths] : cases) {
    answer({.scatters = scatters});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().reelSpinSizes, lengths);
  }
}

TEST_F(BlueLagoon, OnlyAPaidWildOfTheMiddleReelHoldsItsFactorBackAndStopDoesNotSkipIt) {
  for (const auto& [cell, figure] : {std::pair{7, "20"}, {2, "60"}, {6, "60"}}) {
    SCOPED_TRACE(cell);
    ASSERT_TRUE(enter("blueLagoon"));
    answer({.cells = {{cell, 4096}}, .pays = {{0, 60, {5, 6, 7}, R"("oripay":20,"multiply":3)"}}});
    ASSERT_TRUE(reach(Step::Count));
    pressStop();
    seconds(1.3f);
    EXPECT_EQ(machine->winCount.figure()->text(), figure);
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->winCount.figure()->text(), "60");
    EXPECT_EQ(room.win, 60u);
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(BlueLagoon, TheSumSwellsWithinItsPlate) {
  ASSERT_TRUE(enter("blueLagoon"));
  for (const uint64_t sum : {60, 12000000}) {
    const std::string plain = R"("oripay":)" + std::to_string(sum / 3) + R"(,"multiply":3)";
    answer({.cells = {{7, 4096}}, .pays = {{0, sum, {5, 6, 7}, plain}}});
    ASSERT_TRUE(reach(Step::Count));
    const engine::Label& figure = *machine->winCount.figure();
    ASSERT_TRUE(h.until([&] { return figure.text() == getCurrencyString(sum); }, 300));
    seconds(0.45f);
    EXPECT_GT(figure.scale().x, 1);
    EXPECT_LT(figure.size().w * figure.scale().x, figure.parent()->child("plate")->size().w);
    ASSERT_TRUE(hurry());
  }
}

TEST_F(BlueLagoon, TheSumOfASeriesStandsWhileTwoBombsBigWinIsCountedAgain) {
  ASSERT_TRUE(enter("blueLagoon"));
  answer({.freeSpins = 2});
  ASSERT_TRUE(hurry());
  answer({.cells = {{2, 2048}, {12, 4096}},
          .pays = {{1, 400, {0, 1, 2}, R"("oripay":200)"}, {2, 600, {10, 11, 12}, R"("oripay":200)"}},
          .freeSpins = 2,
          .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Count));
  seconds(3.1f);  // the lower fish is a threefold one, which takes longer
  EXPECT_EQ(machine->winCount.figure()->text(), "1,000");
  EXPECT_FALSE(machine->winCount.running());
  seconds(0.4f);
  EXPECT_TRUE(machine->winCount.running());
  EXPECT_EQ(room.countedFrom, 1000u);
  EXPECT_EQ(machine->winCount.stage().word(), "word_megawin") << "it has been reached";
}

}  // namespace
