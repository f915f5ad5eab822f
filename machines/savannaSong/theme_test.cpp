// What only Savanna Song does: where the fourth drum stops, in a spin and in the selection of the free games.
#include "machines/savannaSong/theme.h"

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
    ASSERT_TRUE(reach(30));
    EXPECT_TRUE(drum().isComplete()) << wheel;
    EXPECT_EQ(middle(), id) << wheel;
    ASSERT_TRUE(finish());
  }
}

TEST_F(SavannaSong, TheSelectionNeedsNoPayAndCannotBeHurried) {
  answer({.cells = {{6, 256}, {7, 256}, {8, 256}}, .freeSpins = 12});
  ASSERT_TRUE(reach(50));
  seconds(0.3f);
  pressStop();
  seconds(1.5f);
  EXPECT_FALSE(drum().isComplete());
  ASSERT_TRUE(reach(60));
  EXPECT_EQ(middle(), 4012);
}

}  // namespace
