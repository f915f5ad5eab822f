// What only Cherry Revue does.
#include "tests/machines/machine_test.h"

namespace {

using CherryRevue = ThemeTest;

TEST_F(CherryRevue, ScattersTeaseTheReelsThatFollow) {
  const struct {
    std::vector<int> scatters, teased;
  } cases[] = {{{0, 1}, {2, 3, 4}}, {{2, 3}, {4}}, {{0, 4}, {}}, {{3, 4}, {}}, {{}, {}}};
  for (const auto& c : cases) {
    ASSERT_TRUE(enter("cherryRevue"));
    answer({.scatters = c.scatters});
    ASSERT_TRUE(reach(Step::Reels));
    const SpinPlan& plan = machine->plan();
    const int plain = plan.size(1) - plan.size(0);
    std::vector<int> teased;
    for (int reel = 0; reel < 5; ++reel) {
      if (plan.teased(reel)) teased.push_back(reel);
      EXPECT_EQ(plan.size(reel), plan.size(0) + reel * plain + static_cast<int>(teased.size()) * 65);
    }
    EXPECT_EQ(teased, c.teased);
    EXPECT_TRUE(plan.lands(4));
  }
}

TEST_F(CherryRevue, RocketsBeforeTheFreeSpins) {
  ASSERT_TRUE(enter("cherryRevue"));
  answer({.scatters = {0, 2, 4}, .freeSpins = 10});
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_FALSE(visible("freeSpinNotice")) << "the alarm first";
  seconds(2.6f + 3 * 8 * 0.4f - 0.5f);
  EXPECT_TRUE(visible("freeSpinNotice"));
  EXPECT_EQ(machine->spin().getState(), Step::Notice);
  seconds(1);
  EXPECT_FALSE(visible("freeSpinNotice"));
  EXPECT_EQ(text("freeSpinDisplay/countText"), "10/10");
}

}  // namespace
