// Ghost Train: its gauge, the order of its features, its chain of scatters.
#include "machines/ghostTrain/theme.h"

#include "engine/core/log.h"
#include "tests/machines/machine_test.h"

namespace {

constexpr int kWild = 1024, kPumpkin = 2048;

class GhostTrain : public ThemeTest {
 protected:
  void SetUp() override {
    ThemeTest::SetUp();
    ASSERT_TRUE(enter("ghostTrain"));
  }
  int level() const { return static_cast<ZurudiRuvurid*>(machine)->gauge().shownLevel(); }
  static std::string extras(int kind, int gauge, const std::vector<int>& wilds = {}, int cells = 15) {
    std::string text = engine::strf(R"("extras":[%d,%d)", kind, gauge);
    for (int cell = 0; cell < cells; ++cell) text += std::ranges::count(wilds, cell) ? ",1024" : ",0";
    return text + "]";
  }
};

TEST_F(GhostTrain, TheGaugeMovesOnlyWhenAPumpkinHits) {
  const struct {
    std::string more;
    std::vector<int> scatters;
    int level;
  } rows[] = {{extras(0, 49), {1}, 0},   {extras(0, 50), {1, 3}, 1},
              {extras(0, 999), {}, 1},   {R"("extras":[0,"x",0])", {2}, 6},
              {extras(0, 1000), {2}, 7}, {extras(0, 0) + R"(,"gauge":150)", {2}, 2}};
  for (const auto& row : rows) {
    answer({.scatters = row.scatters, .more = row.more});
    ASSERT_TRUE(finish());
    seconds(2);
    EXPECT_EQ(level(), row.level) << row.more;
  }
}

TEST_F(GhostTrain, APumpkinThatHitsLateDoesNotTellWhatTheNextSpinBrings) {
  answer({.scatters = {1}, .more = extras(0, 60)});
  ASSERT_TRUE(finish());
  answer({.scatters = {3}, .more = extras(2, 1000, {0})});
  ASSERT_TRUE(h.until([&] { return level() != 0; }, 200));
  EXPECT_EQ(level(), 1);
  ASSERT_TRUE(reach(ZurudiRuvurid::kFeatureState));
  EXPECT_EQ(level(), 7);
}

TEST_F(GhostTrain, StackedWildsComeReelByReelAndDoubleTheWin) {
  answer({.scatters = {4}, .pays = {{0, 40, {5, 6, 7}, R"("oripay":20)"}}, .more = extras(3, 1000, {3, 6, 11})});
  ASSERT_TRUE(reach(ZurudiRuvurid::kFeatureState));
  EXPECT_EQ(level(), 7) << "the feature waits for the hit";
  seconds(3);
  EXPECT_EQ(shown(6), kWild);
  EXPECT_EQ(shown(11), kWild);
  EXPECT_NE(shown(3), kWild);
  ASSERT_TRUE(reach(Step::SplitCount));
  EXPECT_EQ(level(), 0);
  seconds(1.1f);
  EXPECT_EQ(room.win, 20u);
  EXPECT_EQ(shown(3), kWild);
  ASSERT_TRUE(finish());
  EXPECT_EQ(shown(3), 4096);
  EXPECT_EQ(room.win, 40u);
  EXPECT_EQ(coins(), balance);
}

TEST_F(GhostTrain, AFeatureThatMakesNoSenseChangesNothing) {
  for (const std::string& more : {extras(2, 0, {0}, 14), extras(2, 0, {0}, 16), extras(9, 0, {0}), extras(3, 0)}) {
    answer({.more = more});
    ASSERT_TRUE(finish()) << more;
    EXPECT_NE(shown(0), kWild) << more;
  }
}

TEST_F(GhostTrain, TwoPumpkinsTeaseOnlyInPaidSpins) {
  answer({.cells = {{5, kPumpkin}, {6, kPumpkin}, {2, kPumpkin}}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{17, 22, 27, 92, 97}));
  EXPECT_EQ(machine->plan().scatterAnimationReels, (std::vector{false, true, true, false, false}));
  answer({.scatters = {1, 2}, .freeSpins = 3, .freeIndex = 1, .more = extras(0, 200)});
  ASSERT_TRUE(finish());
  seconds(2);
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{17, 22, 27, 32, 37}));
  EXPECT_EQ(shown(6), 8192);
  EXPECT_EQ(level(), 7);
}

}  // namespace
