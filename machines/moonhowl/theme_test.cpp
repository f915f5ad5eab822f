// What only Moonhowl does: symbols under moons, the tier in "freewheel", its teases and what free spins reveal.
#include "machines/moonhowl/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kMoon = 2048;

class MoonhowlTest : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("moonhowl")); }

  int revealed() const {
    return static_cast<int>(
        std::ranges::count_if(part("reelAnyLayer")->children(), [](const auto& n) { return n->visible(); }));
  }
};

TEST_F(MoonhowlTest, AMoonHidesItsSymbolUntilTheReelsStand) {
  answer({.cells = {{5, kMoon + 4}}});
  ASSERT_TRUE(
      h.until([&] { return machine->getReelView(0)->isComplete() && machine->spin().getState() == Step::Reels; }, 600));
  EXPECT_EQ(shown(5), kMoon);
  ASSERT_TRUE(finish());
  EXPECT_EQ(shown(5), 4);
  EXPECT_NE(machine->symbolNode(5)->child("sticker"), nullptr);
  answer();
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->symbolNode(5)->child("sticker"), nullptr);
}

TEST_F(MoonhowlTest, OnlyAListOfFiveWithAKnownTierOpensTheClouds) {
  const std::pair<std::string, int> cases[] = {{"[9,9,9,0,0]", 0},      {"[9,9,9,3,0]", 3}, {"[9,9,9,4,0]", -1},
                                               {"[9,9,9,-1,0]", -1},    {"[9,9,9,2]", -1},  {"[9,9,9,2,0,0]", -1},
                                               {R"([9,9,9,"x",0])", -1}};
  for (const auto& [list, tier] : cases) {
    answer({.cells = {{7, kMoon + 1}}, .pays = {{PayData::Bonus, 60, {7}}}, .more = R"("freewheel":)" + list});
    ASSERT_TRUE(hurry()) << list;
    for (int i = 0; i < 4; ++i) EXPECT_EQ(visible("jackpotAni_" + std::to_string(i)), i == tier) << list;
    EXPECT_EQ(coins(), balance) << list;
  }
}

TEST_F(MoonhowlTest, ScattersFromTheSecondReelOnLengthenTheSpin) {
  const std::pair<std::vector<int>, std::vector<int>> cases[] = {{{0, 4}, {21, 31, 41, 51, 61}},
                                                                 {{2, 3}, {21, 31, 41, 51, 61}},
                                                                 {{1}, {21, 31, 56, 66, 76}},
                                                                 {{1, 2}, {21, 31, 56, 81, 91}}};
  for (const auto& [scatters, sizes] : cases) {
    answer({.scatters = scatters});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().reelSpinSizes, sizes);
  }
}

TEST_F(MoonhowlTest, ASeriesRevealsInTurnAndClosesOnTheScattersAlone) {
  answer({.scatters = {1, 2, 3}, .pays = {{1, 90, {0, 1, 2}}, {PayData::Scatters, 60, {6, 7, 8}}}, .freeSpins = 1});
  answer({.cells = {{1, 4096}, {8, 4096}, {14, 8192}}, .freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(h.until([&] { return visible("reelAnyLayer"); }, 90 * 60));
  seconds(1.4f);
  for (int count = 0; count <= 3; ++count, seconds(0.2f)) EXPECT_EQ(revealed(), count);
  ASSERT_TRUE(h.until([&] { return visible("congratulation"); }, 30 * 60));
  for (int tick = 0; tick < 2; ++tick, seconds(2)) {
    EXPECT_TRUE(visible("reelFg3"));
    EXPECT_FALSE(visible("reelFg0"));
  }
  ASSERT_TRUE(hurry());
  EXPECT_EQ(coins(), balance);
}

}  // namespace
