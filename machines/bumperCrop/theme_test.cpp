// What only Bumper Crop does: the nudge, the choice of wheel and segment, and the count inside the big-win popup.
#include "machines/bumperCrop/theme.h"

#include <cmath>

#include "engine/core/log.h"
#include "tests/machines/machine_test.h"

namespace {

constexpr int kBonus = 1024;

class BumperCrop : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("bumperCrop")); }

  // Reel 1 lands full, reel 2 shows the foot of a stack, reel 3 the head of one.
  static TestAnswer wheel(int bucks, int multiply, const std::string& more = "") {
    return {
        .cells = {{1, kBonus}, {6, kBonus}, {11, kBonus}, {2, kBonus}, {8, kBonus}, {13, kBonus}},
        .pays = {{PayData::SecondBonus, 800, {1, 6, 11}, engine::strf(R"("bucks":%d,"multiply":%d)", bucks, multiply)}},
        .more = more};
  }
  bool until(const char* path) {
    return h.until([&] { return visible(path); }, 60 * 60);
  }
  float stripHeight(int reel) const { return machine->symbolNode(reel)->parent()->position().y; }
};

TEST_F(BumperCrop, StacksSlideInFromTheirOwnSideAndThenLight) {
  answer(wheel(0b01110, 500));
  ASSERT_TRUE(reach(Step::Result));
  EXPECT_TRUE(visible("reelon1"));
  EXPECT_FALSE(visible("reelon2"));
  const float foot = stripHeight(2), head = stripHeight(3);
  seconds(0.4f);
  EXPECT_LT(stripHeight(2), foot);
  EXPECT_GT(stripHeight(3), head);
  ASSERT_TRUE(reach(Step::Bonus));
  for (int cell = 0; cell < 15; ++cell) EXPECT_EQ(shown(cell) == kBonus, cell % 5 > 0 && cell % 5 < 4) << cell;
  EXPECT_TRUE(visible("reelon2"));
  EXPECT_FALSE(visible("reelon4"));
  ASSERT_TRUE(hurry());
  answer();
  seconds(3.5f);
  EXPECT_FALSE(visible("reelon2"));
  EXPECT_FALSE(machine->spinActive());
}

TEST_F(BumperCrop, TheMiddleReelsChooseTheWheelWhichStopsOnTheFirstFittingSegment) {
  const struct {
    int bucks, multiply, jackpot;
    const char* wheel;
    float degrees;
    const char* bet;
  } cases[] = {{0b00010, 2000, 0, "wheel/wheel_1", 128.57f, "X 10"},
               {0b00010, 50, 0, "wheel/wheel_1", 25.71f, "X 10"},
               {0b11011, 1000, 0, "wheel/wheel_2", 218.57f, "X 10"},
               {0b01110, 0, 1, "wheel/wheel_3", 128.57f, "800"},
               {0b00010, 123, 0, "wheel/wheel_1", 1, "X 10"}};
  const float ground = machine->getSlotLayer()->position().y;
  for (const auto& c : cases) {
    answer(wheel(c.bucks, c.multiply, engine::strf(R"("jackpot":%d)", c.jackpot)));
    ASSERT_TRUE(until("bonusWinLayer"));
    EXPECT_TRUE(visible(c.wheel));
    EXPECT_NEAR(std::fmod(720 - part(c.wheel)->rotation(), 360), c.degrees, 0.05) << c.multiply;
    EXPECT_EQ(text("bonusWinLayer/betText"), c.bet);
    EXPECT_EQ(visible("bonusWinLayer/multiText"), !c.jackpot);
    EXPECT_EQ(coins(), balance - 800);
    ASSERT_TRUE(hurry());
    EXPECT_EQ(room.win, 800u);
    EXPECT_EQ(coins(), balance);
    EXPECT_NEAR(machine->getSlotLayer()->position().y, ground, 0.01);
  }
}

TEST_F(BumperCrop, APayWithoutAWheelIsPaidAllTheSame) {
  answer(wheel(0b10001, 80));
  ASSERT_TRUE(reach(Step::Bonus));
  seconds(1);
  EXPECT_EQ(machine->spin().getState(), Step::Count);
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), balance);
}

TEST_F(BumperCrop, TheClosingDisplayShowsFullReelsAndNoSecondWheel) {
  TestAnswer master = wheel(0b00110, 250);
  master.freeSpins = 1;
  answer(master);
  answer({.freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(hurry());
  EXPECT_EQ(std::ranges::count(states, Step::Bonus), 2);  // the paid and the free spin
  EXPECT_EQ(shown(12), kBonus);
  EXPECT_EQ(coins(), balance);
}

TEST_F(BumperCrop, ABigWinCountsInItsPopupAndMovesOnOnce) {
  for (const float after : {0.02f, 0.3f, 0.0f}) {  // seconds until the player hurries; 0: not at all
    const bool skipped = after > 0;
    answer({.pays = {{0, 9000, {5, 6, 7}}}});
    ASSERT_TRUE(reach(Step::Count));
    ASSERT_TRUE(until("bigWin"));
    seconds(skipped ? after : 0.3f);
    EXPECT_NE(text("bigWin/coinText"), "9,000");
    if (skipped) pressStop();
    ASSERT_TRUE(skipped || until("bigwinPopLayer"));
    seconds(skipped ? 0 : 1.1f);
    EXPECT_EQ(text("bigWin/coinText"), "9,000");
    EXPECT_EQ(text("bigwinPopLayer/lineBetText"), "900");
    seconds(2.5f);
    EXPECT_EQ(visible("bigWin"), !skipped);
    EXPECT_EQ(machine->spinActive(), !skipped);
    ASSERT_TRUE(finish());
    seconds(20);
    EXPECT_FALSE(visible("bigWin") || visible("bigwinPopLayer"));
    EXPECT_EQ(std::ranges::count(states, Step::Counted), 1);
    EXPECT_EQ(coins(), balance);
  }
}

}  // namespace
