// What only Clover Lane does: where its bonus wilds line up, when they come, and what they do to the reels.
#include "machines/cloverLane/theme.h"

#include <algorithm>

#include "tests/machines/machine_test.h"

namespace {

constexpr int kRainbow = 1024;

class CloverLane : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("cloverLane")); }

  static std::string wilds(const std::vector<int>& cells, int timing) {
    std::string list = R"("freewheel":[)";
    for (int cell = 0; cell < 15; ++cell) list += std::ranges::count(cells, cell) ? "4096," : "0,";
    return list + std::to_string(timing) + "]";
  }
  bool placed(int cell) {
    const engine::Node* holder = part(numbered("wild_reels/reel%d_ani/", cell % 5) + numbered("row%d", cell / 5));
    return holder && !holder->children().empty();
  }
};

TEST_F(CloverLane, WildsAfterTheStopLineUpCentredAndHoldThePaysNineSeconds) {
  answer({.more = wilds({0, 4, 5, 7, 9, 10, 11, 13, 14}, 2)});
  ASSERT_TRUE(reach(Step::Result));
  seconds(4);
  pressStop();
  EXPECT_FALSE(machine->forceStopped());
  for (const auto& [cell, index] : {std::pair{0, 16}, {4, 17}, {5, 6}, {9, 8}, {10, 23}, {14, 26}}) {
    const engine::Vec2 is = part(numbered("wild_panel/wild%d", cell))->position();
    const engine::Vec2 wanted = part(numbered("wild_show/wild%d", index))->position();
    EXPECT_NEAR(is.x, wanted.x, 0.5) << cell;
    EXPECT_NEAR(is.y, wanted.y, 0.5) << cell;
  }
  EXPECT_FALSE(placed(0));
  seconds(4.8f);
  EXPECT_EQ(machine->spin().getState(), Step::Result);
  EXPECT_TRUE(placed(0));
  EXPECT_FALSE(placed(1));
  ASSERT_TRUE(finish());

  answer({});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_FALSE(placed(0));
}

TEST_F(CloverLane, TheClosingDisplayHasItsWildsAtOnce) {
  answer({.freeSpins = 1, .more = wilds({7}, 2)});
  answer({.freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Summary));
  EXPECT_TRUE(machine->spin().getFreeSpinLastDisplay());
  EXPECT_TRUE(placed(7));
  EXPECT_FALSE(visible("bonus_intro"));
  ASSERT_TRUE(finish());
}

TEST_F(CloverLane, WildsChangeTheLengthOfTheReelsAndSilenceTheTease) {
  const struct {
    std::string more;
    int fourth, fifth;
  } cases[] = {{"", 57 + 40, 69 + 75},
               {R"("freewheel":[])", 57 + 40, 69 + 75},
               {wilds({7}, 2), 57, 69},
               {wilds({7}, 1), 57 + 140, 69 + 140},
               {R"("freewheel":[4096,"x"])", 57 + 140, 69 + 140}};
  for (const auto& c : cases) {
    answer({.cells = {{0, kRainbow}, {2, kRainbow}}, .more = c.more});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(machine->plan().size(3), c.fourth) << c.more;
    EXPECT_EQ(machine->plan().size(4), c.fifth) << c.more;
    ASSERT_TRUE(hurry()) << c.more;
  }
}

}  // namespace
