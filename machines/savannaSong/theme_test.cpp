// What only Savanna Song does: where the fourth drum stops, in a spin and in the selection of the free games.
#include "machines/savannaSong/theme.h"

#include "engine/core/random.h"
#include "slot/core/reels/batch_reel.h"
#include "tests/machines/machine_test.h"

namespace {

class SavannaSong : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("savannaSong")); }
  BatchReel& drum() {
    const engine::RefPtr<engine::Node> reel = part("reel3")->children().front();
    return dynamic_cast<BatchReel&>(*reel.get());
  }
  int middle() { return drum().getSymbolNode(2)->userObject<SymbolData>()->id; }
};

TEST_F(SavannaSong, PaysWaitForTheFourthDrumWhichKeepsStillOnABadAnswer) {
  const std::pair<std::string, int> cases[] = {
      {"[1,0,3,0]", 1003}, {"[0,5,5,5]", 1003}, {"[1,0,5]", 1003}, {"[2,0,2,0]", 2002}, {"[3,0,5,0]", 5}};
  for (const auto& [wheel, id] : cases) {
    answer({.pays = {{0, 50, {6}}}, .more = R"("freewheel":)" + wheel});
    ASSERT_TRUE(reach(Step::Pays));
    EXPECT_TRUE(drum().isComplete()) << wheel;
    EXPECT_EQ(middle(), id) << wheel;
    ASSERT_TRUE(finish());
  }
}

TEST_F(SavannaSong, TheSelectionNeedsNoPayAndCannotBeHurried) {
  answer({.cells = {{6, 256}, {7, 256}, {8, 256}}, .freeSpins = 12});
  ASSERT_TRUE(reach(Step::Counted));
  seconds(0.3f);
  pressStop();
  seconds(1.5f);
  EXPECT_FALSE(drum().isComplete());
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_EQ(middle(), 4012);
  seconds(1.5f);
  pressStop();
  seconds(1);
  EXPECT_FALSE(visible("freeSpinNotice")) << "its news can";
}

TEST_F(SavannaSong, AChanceStopsTheFourthDrumFirstAndThenCannotBeHurried) {
  engine::rng().seed(1);
  const auto isChance = [this](uint64_t win) {
    answer({.pays = {{0, win, {6}}}, .more = R"("freewheel":[1,0,5,0])"});
    return reach(Step::Reels) && machine->plan().reelSpinSizes == std::vector{85, 85, 85};
  };
  for (int spin = 0; spin < 12; ++spin) {
    ASSERT_FALSE(isChance(15 * kBet - 1));
    ASSERT_TRUE(hurry());
  }
  for (int spin = 0; !isChance(15 * kBet); ++spin) ASSERT_TRUE(spin < 40 && hurry());

  ASSERT_TRUE(h.until([this] { return visible("reelAccel0"); }, 300));
  EXPECT_EQ(middle(), 1005);
  pressStop();
  seconds(0.8f);
  for (const char* light : {"reelAccel0", "reelAccel1", "reelAccel2"}) EXPECT_TRUE(visible(light)) << light;
  ASSERT_TRUE(reach(Step::Pays));
  for (const char* light : {"reelAccel0", "reelAccel1", "reelAccel2"}) EXPECT_FALSE(visible(light)) << light;
  ASSERT_TRUE(hurry());
  EXPECT_EQ(coins(), balance);
}

}  // namespace
