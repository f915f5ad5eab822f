// What only Lotus Court does: the pond, and a jackpot that waits behind the doors.
#include "machines/lotusCourt/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kWild = 2048;

class LotusCourt : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("lotusCourt")); }

  static TestAnswer doors(int type) {  // 40 coins on a line, and a jackpot of 6,000
    return {.cells = {{7, kWild}},
            .pays = {{0, 40, {5, 6, 7}}, {PayData::Bonus, 6000, {7}, "\"bucks\":" + std::to_string(type)}}};
  }
  bool until(const char* path) {
    return h.until([&] { return visible(path); }, 90 * 60);
  }
  int pond() const {
    for (int step = 1; step <= 9; ++step)
      if (visible("fortuneLayer/step" + std::to_string(step))) return step;
    return 0;
  }
};

TEST_F(LotusCourt, ThePondRisesWithWildsAndFallsOnlyToItsStart) {
  const struct {
    int value;
    bool wild;
    int step;
  } spins[] = {{2199, true, 1}, {2200, true, 2},    {9000, false, 2}, {9000, true, 5},
               {5000, true, 5}, {1000000, true, 9}, {0, true, 1}};
  for (const auto& s : spins) {
    answer({.cells = {{7, s.wild ? kWild : 1}},
            .more = R"("freewheel":[4,3,2,1],"progressive":)" + std::to_string(s.value)});
    ASSERT_TRUE(finish());
    EXPECT_EQ(pond(), s.step) << s.value;
  }
}

TEST_F(LotusCourt, ALosingSpinIsBrisk) {
  answer();
  seconds(3.5f);
  EXPECT_FALSE(machine->spinActive());
}

TEST_F(LotusCourt, TheJackpotIsCountedOnlyAfterTheDoors) {
  answer(doors(2));
  ASSERT_TRUE(until("bonusGameLayer"));
  EXPECT_EQ(room.win, 40u);
  EXPECT_EQ(coins(), balance - 6000);
  EXPECT_EQ(machine->heldBack(), 6000u);  // else the pay cycle would write the amount onto the reels
  ASSERT_TRUE(until("jackpot"));          // nobody picks: after a minute the doors open by themselves
  EXPECT_TRUE(visible("jackpot/majorBg"));
  EXPECT_FALSE(visible("jackpot/grandBg"));
  EXPECT_EQ(text("jackpot/coinText"), "$ 6,000");
  seconds(2);
  pressStop();
  ASSERT_TRUE(until("bigWin"));
  EXPECT_EQ(text("bigWin/coinText"), "6,040");
  EXPECT_EQ(text("bigWin/line/text"), "201 × YOUR BET");
  ASSERT_TRUE(hurry());
  EXPECT_EQ(states, (std::vector<int>{Step::Begin, Step::Launch, Step::Reels, Step::Result, Step::Pays, Step::Bonus,
                                      Step::Count, Step::Counted, Step::Bonus, Step::Count, Step::Counted,
                                      Step::LevelUp, Step::Pause, Step::Finished}));
  EXPECT_EQ(room.win, 6040u);
  EXPECT_EQ(coins(), balance);
}

TEST_F(LotusCourt, EveryTypeIsPaidOnceAndLeavesTheDoorsShut) {
  for (const int type : {0, 1, 2, 3, 7}) {  // 7: no door shows it
    answer(doors(type));
    ASSERT_TRUE(hurry()) << type;
    EXPECT_EQ(coins(), balance) << type;
    EXPECT_FALSE(visible("bonusGameLayer"));
    for (const auto& door : part("bonusGameLayer")->children()) EXPECT_EQ(door->child("prize"), nullptr);
  }
}

TEST_F(LotusCourt, TheClosingDisplayDoesNotOpenTheDoorsAgain) {
  TestAnswer master = doors(1);
  master.freeSpins = 1;
  answer(master);
  answer({.freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(hurry());
  EXPECT_EQ(std::ranges::count(states, Step::Counted), 4);  // twice the master, the free spin, the closing display
  EXPECT_EQ(coins(), balance);
}

}  // namespace
