// What only Toy Workshop does: when wilds are collected, what the boxes reveal, and how long a toy stays wild.
#include "machines/toyWorkshop/symbols.h"
#include "tests/machines/machine_test.h"

namespace {

using namespace workshop;

class ToyWorkshop : public ThemeTest {
 protected:
  void SetUp() override {
    ASSERT_TRUE(enter("toyWorkshop"));
    answer({.scatters = {0, 1, 2}, .freeSpins = 3});
    ASSERT_TRUE(reach(Step::Notice));
    seconds(4);
    pressStop();
    ASSERT_TRUE(finish());
  }

  void tenWilds(const std::string& mask) {
    std::map<int, int> cells;
    for (int cell = 0; cell < 10; ++cell) cells[cell] = kWild;
    answer({.cells = cells, .freeSpins = 3, .freeIndex = 1, .more = R"("numwheel":2,"freewheel":)" + mask});
  }
  bool boxesCome() {
    return h.until([&] { return visible("bonusLayer"); }, 900);
  }
  engine::Node* inBonus(const std::string& path) { return part("bonusLayer")->children().front()->find(path); }
  std::string collected() { return text("freeSpinDisplay/wildCounter/collectText"); }
};

TEST_F(ToyWorkshop, OneTouchOpensOneBoxAndItsToyIsWildUntilTheSeriesEnds) {
  tenWilds("[0,1088]");
  ASSERT_TRUE(boxesCome());
  seconds(1);
  h.tap(inBonus("box_8/button"));
  h.tap(inBonus("box_10/button"));
  EXPECT_TRUE(inBonus("box_10/button")->visible());
  seconds(2.5f);
  EXPECT_EQ(dynamic_cast<engine::Sprite*>(inBonus("title/result/origin"))->frame(), engine::frames().get("teddy"));
  EXPECT_TRUE(inBonus("title/another")->visible());
  h.tap(inBonus("box_10/button"));
  ASSERT_TRUE(finish());
  EXPECT_TRUE(visible("freeSpinDisplay/title/txt_25"));

  answer({.cells = {{0, kTeddy}, {1, 64}, {2, 128}}, .freeSpins = 3, .freeIndex = 2});
  ASSERT_TRUE(finish());
  EXPECT_EQ((std::vector{shown(0), shown(1), shown(2)}), (std::vector{7690, 6730, 128}));
  EXPECT_EQ(collected(), "12");
  answer({.freeSpins = 3, .freeIndex = 3});
  ASSERT_TRUE(hurry());
  answer({.cells = {{0, kTeddy}}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(shown(0), kTeddy);
}

TEST_F(ToyWorkshop, AMilestoneWithNothingNewTurnsNothingWild) {
  tenWilds("[0]");
  ASSERT_TRUE(reach(Step::Result));
  seconds(5.2f);
  EXPECT_NE(machine->spin().getState(), Step::Result);
  ASSERT_TRUE(finish());
  answer({.cells = {{0, 1}}, .freeSpins = 3, .freeIndex = 2});
  ASSERT_TRUE(finish());
  EXPECT_EQ(shown(0), 1);
}

TEST_F(ToyWorkshop, AToyWonBeforeThePlayerCameBackShowsAsWild) {
  answer({.freeSpins = 3, .freeIndex = 1, .more = R"("numwheel":2,"freewheel":[0,64])"});
  ASSERT_TRUE(finish());
  answer({.cells = {{0, 64}}, .freeSpins = 3, .freeIndex = 2});
  ASSERT_TRUE(finish());
  EXPECT_EQ(shown(0), 64 + kWildForm);
}

TEST_F(ToyWorkshop, MoreToysThanBoxesStillEnd) {
  tenWilds("[0,65535]");
  EXPECT_TRUE(hurry());
}

TEST_F(ToyWorkshop, AddedSpinsAreAnnouncedBeforeTheWildsAreCollected) {
  answer({.cells = {{3, kWild}, {4, kWild}}, .scatters = {0, 1, 2}, .freeSpins = 8, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_EQ(text("freeSpinDisplay/spinCounter/totalText"), "3");
  EXPECT_EQ(collected(), "0");
  ASSERT_TRUE(finish());
  EXPECT_EQ(text("freeSpinExtra/spinText"), "5");
  EXPECT_EQ(text("freeSpinDisplay/spinCounter/totalText"), "8");
  EXPECT_EQ(collected(), "2");
}

}  // namespace
