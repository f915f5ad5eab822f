// What only Dice Harbor does: stickers, the gauge and the dice game.
#include "machines/diceHarbor/theme.h"

#include "engine/core/log.h"
#include "engine/gfx/picture.h"
#include "tests/machines/machine_test.h"

namespace {

class DiceHarbor : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("diceHarbor")); }

  static TestAnswer dice(const std::string& rolls, uint64_t win, int pot = 1000) {
    TestAnswer a{.cells = {{7, 0x10001}},
                 .more = R"("freewheel":[10,)" + std::to_string(pot) + R"(,10,1],"dices":[)" + rolls + "]"};
    if (win > 0) a.pays = {{PayData::SecondBonus, win, {7}}};
    return a;
  }
  engine::Node* table(const std::string& path) const { return part("diceTableLayer/" + path); }
  std::string picture(const std::string& path) const {
    return dynamic_cast<engine::Sprite&>(*table(path)).frame()->name();
  }
  bool invited() {
    return h.until([&] { return visible("diceTableLayer") && table("rollDice")->visible(); }, 20 * 60);
  }
  float percent() const { return dynamic_cast<engine::LoadingBar&>(*part("diceGaugeBar")).percent(); }
  int stars() const {
    return static_cast<int>(std::ranges::count_if(machine->getSlotLayer()->children(), [](const auto& node) {
      return node->name() == "flight" && node->visible();
    }));
  }
};

TEST_F(DiceHarbor, OnlyStickersMoveTheGauge) {
  answer({.cells = {{0, 0x20001}, {6, 0x50002}}, .more = R"("freewheel":[3,1000,10,0])"});
  ASSERT_TRUE(reach(Step::Result));
  EXPECT_NE(machine->symbolNode(0)->child("sticker_2"), nullptr);
  EXPECT_NE(machine->symbolNode(6)->child("sticker_1"), nullptr);  // the lowest bit decides
  EXPECT_EQ(stars(), 2);
  seconds(1.5f);
  EXPECT_EQ(percent(), 0);
  seconds(0.2f);
  EXPECT_FLOAT_EQ(percent(), 30);
  EXPECT_EQ(text("diceBonusPointText"), "1,000");

  answer({.more = R"("freewheel":[9,5000,10,0])"});
  seconds(6);
  EXPECT_TRUE(machine->symbolNode(0)->children().empty());
  EXPECT_FLOAT_EQ(percent(), 30);
}

TEST_F(DiceHarbor, TheDiceComeToRestOnTheFeltWithTheServersFaces) {
  std::string rolls;
  for (int i = 0; i < 18; ++i) rolls += engine::strf("%s%d,%d,100", i ? "," : "", i % 6 + 1, (i + 2) % 6 + 1);
  answer(dice(rolls, 1800));
  for (int i = 0; i < 18; ++i) {
    ASSERT_TRUE(invited()) << i;
    pressStop();
    seconds(2.3f);
    const engine::Vec2 before = table("diceRed")->position();
    seconds(0.3f);
    const engine::Vec2 moved = table("diceRed")->position() - before;
    EXPECT_LT(std::hypot(moved.x, moved.y), 1) << i;
    EXPECT_TRUE(picture("diceRed/face").ends_with(engine::strf("dice_red/%d.png", i % 6 + 1))) << i;
    EXPECT_TRUE(picture("diceWhite/face").ends_with(engine::strf("dice_white/%d.png", (i + 2) % 6 + 1))) << i;
  }
  EXPECT_EQ(table("diceScore")->children().back()->position().x, 935);
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), balance);
}

TEST_F(DiceHarbor, NoThrowLeavesTheTableOrStacksTheDice) {
  DicePhysics physics;
  ASSERT_TRUE(physics.initBox2DWorld(*part("diceTableLayer")));
  for (const char* die : {"diceRed", "diceWhite"}) physics.initDiceFixture(*table(die));
  const engine::Rect felt{-400, -190, 800, 345};
  for (int i = 0; i < 1000; ++i) {
    physics.throwDice();
    for (int frame = 0; frame < 150; ++frame) physics.update(engine::kStep);
    const engine::Vec2 red = table("diceRed")->position(), white = table("diceWhite")->position();
    ASSERT_TRUE(felt.contains(red) && felt.contains(white)) << i;
    ASSERT_GT(std::hypot(red.x - white.x, red.y - white.y), 76) << i;
  }
}

TEST_F(DiceHarbor, TheWinWaitsForTheSevenThatEndsTheGame) {
  answer(dice("1,3,1500, 3,4,0, 6,6,9000", 1500));
  for (const char* set : {"1st", "2nd"}) {
    ASSERT_TRUE(invited());
    EXPECT_EQ(text("diceTableLayer/gameRoll/tryText"), set);
    EXPECT_EQ(machine->heldBack(), 1500u);
    pressStop();
    pressStop();  // the dice are rolling
  }
  ASSERT_TRUE(h.until([&] { return visible("gameWonLayer"); }, 5 * 60));
  EXPECT_EQ(text("gameWonLayer/coinText"), "1,500");
  EXPECT_EQ(text("gameWonLayer/linebetMulText"), "150");
  EXPECT_EQ(text("diceBonusPointText"), "0");
  ASSERT_TRUE(hurry());
  EXPECT_EQ(room.win, 1500u);
  EXPECT_EQ(coins(), balance);
}

TEST_F(DiceHarbor, ARollIsRatedByPotAndLineBet) {
  const struct {
    int pot, win;
    std::string rating;
  } cases[] = {{1000, 5000, "great"}, {1000, 1501, "awesome"}, {1000, 1500, ""}, {500, 1000, "nice"}};
  for (const auto& c : cases) {
    answer(dice("2,2," + std::to_string(c.win), c.win, c.pot));
    ASSERT_TRUE(invited());
    pressStop();
    seconds(3);
    EXPECT_EQ(table("gamePopup")->visible(), !c.rating.empty()) << c.win;
    EXPECT_TRUE(c.rating.empty() || picture("gamePopup/popup").ends_with(c.rating + ".png")) << c.win;
    ASSERT_TRUE(hurry());
  }
}

TEST_F(DiceHarbor, OddAnswersEndTheSpin) {
  for (const TestAnswer& odd :
       {dice("", 300), dice("3,4,0", 0), dice("0,99,50, 1", 50), TestAnswer{.more = R"("freewheel":[1,2,3])"},
        TestAnswer{.cells = {{7, 0x40001}}, .more = R"("freewheel":[1,"x",0,0])"}}) {
    answer(odd);
    ASSERT_TRUE(hurry()) << odd.more;
    EXPECT_EQ(coins(), balance) << odd.more;
    EXPECT_FALSE(visible("diceTableLayer"));
  }
}

}  // namespace
