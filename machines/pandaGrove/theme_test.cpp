// What only Panda Grove does: respins that end quietly, and the wheel before the free spins.
#include "machines/pandaGrove/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class PandaGrove : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("pandaGrove")); }

  static TestAnswer respin(int index) {
    return {.cells = {{2, 1024}, {7, 1024}, {12, 1024}},
            .pays = {{0, 60, {5, 6, 7}, index == 0 ? R"("freegame":2)" : ""}},
            .freeSpins = 2,
            .freeIndex = index,
            .more = R"("numwheel":21)"};
  }
};

TEST_F(PandaGrove, RespinsCostNothingAndEndWithoutASummary) {
  for (int index = 0; index <= 2; ++index) {
    answer(respin(index));
    ASSERT_TRUE(reach(Step::Counted));
    EXPECT_EQ(shown(2), 4096) << index;
    EXPECT_EQ(visible("respin_bg"), index < 2);
    EXPECT_EQ(machine->plan().teased(0), index > 0);
    EXPECT_FALSE(machine->plan().teased(2));
    ASSERT_TRUE(finish());
  }
  seconds(5);
  EXPECT_TRUE(machine->spin().getFreeSpinLastDisplay());
  EXPECT_EQ(std::ranges::count(states, Step::Summary), 0);
  EXPECT_EQ(coins(), balance);
}

TEST_F(PandaGrove, TheWheelAddsOnlyItsOwnValuesAndSurvivesOneTooMany) {
  answer({.pays = {{PayData::Scatters, 0, {0}, R"("freegame":5)"}, {PayData::Bonus, 300, {0}}},
          .freeSpins = 5,
          .more = R"("numwheel":4,"freewheel":[10,10,10,7],"mulwheel":30)"});
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_EQ(room.win, 0u);
  ASSERT_TRUE(h.until([&] { return visible("freespinSelector/sign/multipliedBonus"); }, 120 * 60));
  EXPECT_EQ(text("freespinSelector/wheelBonus"), "300");
  EXPECT_TRUE(visible("freespinSelector/backlight_1"));
  EXPECT_TRUE(visible("freespinSelector/backlight_7"));
  ASSERT_TRUE(finish());
  EXPECT_EQ(room.win, 300u);
}

TEST(PandaGroveCoins, AreShortened) {
  const std::pair<unsigned long long, const char*> cases[] = {{500, "500"},         {1000, "1K"},
                                                              {1500, "1.5K"},       {999999, "1000.0K"},
                                                              {2500000000, "2.5B"}, {1000000000000000, "1000T"}};
  for (const auto& [value, expected] : cases) EXPECT_EQ(WheelSelector::convertCoin(value), expected);
}

}  // namespace
