// What only Gold Menagerie does: the order of a free spin's steps, its collectors, piggies and doors.
#include "machines/goldMenagerie/theme.h"

#include "machines/goldMenagerie/symbols.h"
#include "tests/machines/machine_test.h"

namespace {

using namespace menagerie;

class GoldMenagerie : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("goldMenagerie")); }

  void winSpins(int spins) {
    answer({.scatters = {0, 1, 2}, .freeSpins = spins});
    ASSERT_TRUE(hurry());
  }
  void freeSpin(int index, int of, std::map<int, int> cells, std::vector<TestPay> pays = {}) {
    answer({.symbols = std::vector<int>(15, 1), .cells = cells, .pays = pays, .freeSpins = of, .freeIndex = index});
  }
  int lights(int collector) {
    const std::string on = numbered("freeSpinDisplay/bulletin/collector_%d", collector) + "/blinker/on_%d";
    int count = 0;
    for (int light = 0; light < 4; ++light) count += part(numbered(on, light))->visible();
    return count;
  }
  bool badge(int cell) { return part(numbered("effectLayer/glue_%d/entry", cell)) != nullptr; }
};

TEST_F(GoldMenagerie, TwoScattersTeaseOnlyInPaidSpins) {
  answer({.scatters = {0, 1, 2}, .freeSpins = 3});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{20, 30, 70, 110, 150}));
  ASSERT_TRUE(hurry());
  freeSpin(1, 3, {{0, kScatter}, {1, kScatter}});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{20, 30, 40, 50, 60}));
}

TEST_F(GoldMenagerie, AddedSpinsComeBeforeThePaysWhichCountOnce) {
  winSpins(10);
  freeSpin(1, 15, {}, {{0, 40, {5, 6, 7}}});
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_EQ(text("freeSpinExtra/spinText"), "5");
  EXPECT_EQ(text("freeSpinDisplay/count/totalText"), "10");
  ASSERT_TRUE(finish());
  EXPECT_EQ(states,
            (std::vector<int>{Step::Begin, Step::Launch, Step::Reels, Step::Result, Step::Notice, Step::Result,
                              Step::Pays, Step::Bonus, Step::Count, Step::Counted, Step::Pause, Step::Finished}));
  EXPECT_EQ(text("freeSpinDisplay/count/totalText"), "15");
  EXPECT_EQ(machine->getTotalWinCoin(), 40u);
}

TEST_F(GoldMenagerie, AnimalsGoReelByReelThenEachPayingDoorOpensOnce) {
  winSpins(3);
  freeSpin(1, 3, {{3, kGolden + kHorse}, {12, kGolden + kHen}, {6, kWild3x}, {14, kWild2x}},
           {{0, 30, {5, 6, 7}}, {1, 30, {0, 6, 2}}});
  ASSERT_TRUE(h.until([&] { return lights(3) == 1; }, 600));
  EXPECT_EQ(shown(12), kHen);
  EXPECT_EQ(shown(3), kGolden + kHorse);
  ASSERT_TRUE(h.until([&] { return lights(0) == 1; }, 600));
  EXPECT_FALSE(badge(6));
  ASSERT_TRUE(reach(Step::Pays));
  EXPECT_TRUE(badge(6));
  EXPECT_EQ(part("effectLayer/glue_6")->children().size(), 1u);
  EXPECT_FALSE(badge(14));
}

TEST_F(GoldMenagerie, TheFourthLightTurnsItsAnimalOnceAndTheSeriesEndClearsTheBoard) {
  constexpr int kGoldenDog = kGolden + kDog;
  winSpins(3);
  freeSpin(1, 3, {{0, kGoldenDog}, {1, kGoldenDog}, {2, kGoldenDog}, {3, kDog}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(shown(3), kDog);
  freeSpin(2, 3, {{0, kGoldenDog}, {3, kDog}, {4, kHen}});
  ASSERT_TRUE(reach(Step::Pause));
  EXPECT_EQ(shown(3), kDog);
  ASSERT_TRUE(finish());
  EXPECT_EQ((std::vector{shown(0), shown(3), shown(4)}), (std::vector{kPiggy, kPiggy, kHen}));
  freeSpin(3, 3, {{0, kGoldenDog}});
  ASSERT_TRUE(reach(Step::Finished));
  EXPECT_EQ(shown(0), kDog);
  EXPECT_EQ(lights(1), 4);
  ASSERT_TRUE(hurry());
  EXPECT_EQ(lights(1), 0);
}

}  // namespace
