// Pearl Tide: the tease, and the steps in which golden pearls add to a win.
#include "tests/machines/machine_test.h"

namespace {

using PearlTide = ThemeTest;
constexpr int kGold = 4096, kScatter = 8192;

TEST_F(PearlTide, ScattersOnTheSecondAndThirdReelLengthenTheLastTwo) {
  ASSERT_TRUE(enter("pearlTide"));
  answer({.cells = {{1, kScatter}, {7, kScatter}}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{8, 16, 24, 60, 68}));
  answer({.cells = {{7, kScatter}, {8, kScatter}}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{8, 16, 24, 32, 40}));
  EXPECT_FALSE(machine->plan().lands(2));
}

TEST_F(PearlTide, PearlsAddTheirPartsInReelOrderAndEndOnTheServersSum) {
  const struct {
    const char* more;
    std::vector<std::string> figures;
  } cases[] = {{R"("extras":[0,0,5,0,0,0,2,3,0,0,0,0,0,0,0])", {"30", "40", "120", "150"}},
               {R"("extras":[0,0,5,0,0,0,900,3])", {"30", "150", "150", "150"}},
               {R"("extras":[0,0,5,0,0,0,"x"])", {"30", "150"}},
               {R"("extras":[])", {"150"}},
               {"", {"150"}}};
  for (const auto& [more, figures] : cases) {
    ASSERT_TRUE(enter("pearlTide"));
    answer({.cells = {{2, kGold}, {6, kGold}, {7, kGold}, {14, kGold}},
            .pays = {{0, 50, {5, 6, 7}, R"("oripay":10)"}, {1, 100, {0, 1, 2}, R"("oripay":20)"}},
            .more = more});
    ASSERT_TRUE(reach(Step::Count));
    seconds(1.4f);
    for (const std::string& figure : figures) {
      EXPECT_EQ(machine->winCount.figure()->text(), figure) << more;
      pressStop();
      seconds(1.2f);
    }
    seconds(1);
    EXPECT_FALSE(machine->spinActive()) << more;
    EXPECT_EQ(coins(), balance);
  }
}

}  // namespace
