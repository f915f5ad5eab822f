// What only Festival Avenue does: the Ferris wheel, its short figures and the stars' place among the pays.
#include "machines/festivalAvenue/theme.h"

#include "tests/machines/machine_test.h"

using FestivalAvenueTest = ThemeTest;

TEST_F(FestivalAvenueTest, ShortensAmounts) {
  const std::pair<uint64_t, const char*> cases[] = {
      {999, "999.0"}, {1000, "1.0K"}, {999999, "1000.0K"}, {2500000000, "2.5B"}, {2000000000000000, "2000.0T"}};
  for (const auto& [coins, shown] : cases) EXPECT_EQ(RirozavUrorev::convertCoin(coins), shown);
}

TEST_F(FestivalAvenueTest, AValueWithoutAFreeCabinStillStopsTheLight) {
  ASSERT_TRUE(enter("festivalAvenue"));
  answer(
      {.scatters = {0, 1, 2, 3, 4}, .freeSpins = 6, .more = R"("freewheel":[10,10,10],"numwheel":3,"mulwheel":130)"});
  ASSERT_TRUE(h.until([&] { return visible("freeSpinSelectorLayer/winLayer"); }, 90 * 60));
  for (int k = 0; k < 12; ++k)
    EXPECT_EQ(visible("freeSpinSelectorLayer/g_" + std::to_string(k)), k == 1 || k == 7 || k == 0) << k;
  EXPECT_EQ(text("freeSpinDisplay/scatterPayText"), "");
  ASSERT_TRUE(reach(Step::LevelUp));
  EXPECT_EQ(text("freeSpinDisplay/scatterPayText"), "1.3K");
}

TEST_F(FestivalAvenueTest, TheStarsPayIsShownOnceAndThenLeavesAPause) {
  ASSERT_TRUE(enter("festivalAvenue"));
  answer({.pays = {{0, 20, {5, 6, 7}}, {PayData::Scatters, 10, {0}}}});
  ASSERT_TRUE(reach(Step::Pays));
  seconds(1);
  for (const int pay : {1, 0, -1, 0, -1}) {
    EXPECT_EQ(machine->payCycle.shown(), pay);
    seconds(2);
  }
}
