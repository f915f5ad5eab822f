// What only Melody Alley does.
#include "tests/machines/machine_test.h"

namespace {

using MelodyAlley = ThemeTest;

TEST_F(MelodyAlley, ScattersTeaseTheReelsThatFollow) {
  const struct {
    std::vector<int> scatters, teased;
    bool lands;
  } cases[] = {
      {{0, 1}, {2, 3, 4}, true}, {{2, 3}, {4}, true}, {{0, 4}, {}, true}, {{3, 4}, {}, false}, {{}, {}, false}};
  for (const auto& c : cases) {
    ASSERT_TRUE(enter("melodyAlley"));
    answer({.scatters = c.scatters});
    ASSERT_TRUE(reach(Step::Reels));
    const SpinPlan& plan = machine->plan();
    const int plain = plan.size(1) - plan.size(0);
    std::vector<int> teased;
    for (int reel = 0; reel < 5; ++reel) {
      if (plan.teased(reel)) teased.push_back(reel);
      EXPECT_EQ(plan.size(reel), plan.size(0) + reel * plain + static_cast<int>(teased.size()) * 20);
    }
    EXPECT_EQ(teased, c.teased);
    EXPECT_EQ(plan.lands(4), c.lands);
  }
}

TEST_F(MelodyAlley, TheStreetIsLitWhileTheReelsTurn) {
  ASSERT_TRUE(enter("melodyAlley"));
  EXPECT_FALSE(visible("lightLeft"));
  answer();
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_TRUE(visible("lightLeft") && part("lightLeft")->runningActions() > 0);
  ASSERT_TRUE(finish());
  EXPECT_FALSE(visible("lightLeft"));
}

TEST_F(MelodyAlley, OnlyASeriesHasMusic) {
  ASSERT_TRUE(enter("melodyAlley"));
  answer({.scatters = {0, 1, 2}, .freeSpins = 1});
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_EQ(machine->sound.musicName(), "");
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->sound.musicName(), "freespin2");
  answer({.freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(hurry());
  EXPECT_EQ(machine->sound.musicName(), "");
}

}  // namespace
