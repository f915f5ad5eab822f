// What only Harvest Moon does: its shaking boxes and the pick of free spins.
#include "tests/machines/machine_test.h"

namespace {

class HarvestMoon : public ThemeTest {
 protected:
  void SetUp() override {
    ASSERT_TRUE(enter("harvestMoon"));
    seconds(1);
  }

  std::vector<float> boxPlaces() {
    std::vector<float> places;
    for (int count = 5; count <= 9; ++count) places.push_back(part(numbered("box_any%d", count))->position().x);
    return places;
  }

  void winSeries() {
    answer({.scatters = {0, 2, 4}, .pays = {{PayData::Scatters, 0, {5, 7, 9}, R"("freegame":9)"}}});
    ASSERT_TRUE(reach(Step::Notice));
  }
};

TEST_F(HarvestMoon, OnlyTheBoxOfTheCoinCountShakesAndTheNextSpinPutsItBack) {
  const std::vector<float> home = boxPlaces();
  for (const int count : {7, 4, 5, 12, 9}) {
    answer({.pays = {{PayData::Bonus, 60, {0}, R"("bucks":)" + std::to_string(count)}}});
    ASSERT_TRUE(reach(Step::Bonus));
    seconds(0.25f);
    for (int box = 0; box < 5; ++box) EXPECT_NEAR(boxPlaces()[box] - home[box], box + 5 == count ? 20 : 0, 3) << count;
    ASSERT_TRUE(finish());
    answer();
    ASSERT_TRUE(finish());
    EXPECT_EQ(boxPlaces(), home) << count;
  }
}

TEST_F(HarvestMoon, TheFirstTouchDecidesThePick) {
  winSeries();
  h.frames(30);
  h.tap(part("freeSpinPick/basket1"));  // was meant for the reels
  seconds(1);
  h.tap(part("freeSpinPick/basket3"));
  h.tap(part("freeSpinPick/basket2"));
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->spin().getFreeSpinOption(), 3);
  EXPECT_EQ(text("freeSpinDisplay/countText"), "28");
  EXPECT_TRUE(visible("fresspin_bg"));
  EXPECT_TRUE(visible("defaultLogo"));
  EXPECT_FALSE(visible("touchLogo"));
}

TEST_F(HarvestMoon, AfterAMinuteThePickTakesTheFirstBasket) {
  winSeries();
  pressStop();
  seconds(60);
  EXPECT_TRUE(visible("freeSpinPick"));
  seconds(1.2f);
  EXPECT_FALSE(visible("freeSpinPick"));
  EXPECT_EQ(machine->spin().getFreeSpinOption(), 1);
  EXPECT_EQ(text("freeSpinDisplay/countText"), "9");
}

}  // namespace
