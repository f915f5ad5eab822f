// Where the strip of kegs stops, in which order it pays, and how the last reels are teased.
#include <cmath>

#include "tests/machines/machine_test.h"

namespace {

constexpr char kStrip[] = "bonusWheelLayer/reel/bonusSymbolLayer";

class AmberCellarTest : public ThemeTest {
 protected:
  // Starts the wheel and waits for it. Gives the node of the strip that has stopped under the mark.
  engine::Node* roll() {
    if (!h.until([&] { return visible("bonusWheelLayer") && visible("bonusWheelLayer/btnStart"); }, 3000))
      return nullptr;
    pressStop();
    seconds(10.5f);
    const float mark =
        part("bonusWheelLayer/markAbove")->toWorld({}).x + part("bonusWheelLayer/markAbove")->size().w / 2;
    for (const auto& copy : part(kStrip)->children())
      for (const auto& group : copy->children())
        for (const auto& node : group->children())
          if (!node->name().starts_with("spins") && std::abs(group->toWorld(node->position()).x - mark) < 84)
            return node.get();
    return nullptr;
  }
};

TEST_F(AmberCellarTest, JackpotsComeFirstAndEachKegStopsUnderTheMark) {
  ASSERT_TRUE(enter("amberCellar"));
  answer({.scatters = {0, 2, 3},
          .pays = {{PayData::Scatters, 2900, {5, 7, 8}}},
          .freeSpins = 15,
          .more = R"("numwheel":5,"freewheel":[9000,8000,7000,6000,5,15,3,900,9,2,2000,4])"});
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_EQ(machine->getTotalWinCoin(), 0u);
  for (const auto& [keg, amount] : {std::pair{"minor", "$ 900"}, {"major", "$ 2,000"}}) {
    const engine::Node* stopped = roll();
    ASSERT_TRUE(stopped);
    EXPECT_EQ(stopped->name(), keg);
    ASSERT_TRUE(h.until([&] { return visible("jackpot"); }, 3000));
    EXPECT_EQ(text("jackpot/coinText"), amount);
    pressStop();
  }
  const auto* count = dynamic_cast<engine::Label*>(roll());
  ASSERT_TRUE(count);
  EXPECT_EQ(count->text(), "15");
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->getTotalWinCoin(), 2900u);
}

TEST_F(AmberCellarTest, AfterAJackpotOnlyTheOtherWinsMakeTheSeriesABigOne) {
  for (const uint64_t win : {uint64_t{0}, kBet * 9, kBet * 10}) {
    SCOPED_TRACE(win);
    ASSERT_TRUE(enter("amberCellar"));
    answer({.scatters = {0, 1, 2},
            .pays = {{PayData::Scatters, 9000, {5, 6, 7}}},
            .freeSpins = 1,
            .more = R"("numwheel":5,"freewheel":[3,9000])"});
    ASSERT_TRUE(hurry());
    answer({.pays = {{0, win, {5, 6, 7}}}, .freeSpins = 1, .freeIndex = 1});
    ASSERT_TRUE(reach(Step::Summary));
    EXPECT_EQ(machine->isBigWin(), win >= kBet * 10);
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(AmberCellarTest, ACompleteAnswerIsShownWhateverItsCode) {
  ASSERT_TRUE(enter("amberCellar"));
  ASSERT_TRUE(answer({.pays = {{0, 60, {5, 6, 7}}}, .more = R"("retcode":0)"}));
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), balance);
}

TEST_F(AmberCellarTest, AFaultyWheelCostsNoCoin) {
  for (const std::string list : {"[]", "[3]", R"([3,"x",5])", "[5,7]", "[4,99999]"}) {
    SCOPED_TRACE(list);
    ASSERT_TRUE(enter("amberCellar"));
    answer({.scatters = {0, 1, 2},
            .pays = {{PayData::Scatters, 900, {5, 6, 7}}},
            .freeSpins = 1,
            .more = R"("numwheel":5,"freewheel":)" + list});
    answer({.freeSpins = 1, .freeIndex = 1});
    ASSERT_TRUE(hurry());
    EXPECT_FALSE(visible("bonusWheelLayer"));
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(AmberCellarTest, TheSecondKeyStretchesTheReelsAfterIt) {
  struct Case {
    std::vector<int> cells, sizes;
  };
  ASSERT_TRUE(enter("amberCellar"));
  for (const Case& c :
       {Case{{0, 1}, {22, 36, 75, 116, 153}}, Case{{0, 2}, {22, 36, 50, 96, 137}}, Case{{1, 3}, {22, 36, 50, 64, 103}},
        Case{{0, 5}, {22, 36, 50, 64, 78}}, Case{{3, 4}, {22, 36, 50, 64, 78}}}) {
    answer({.cells = {{c.cells[0], 2048}, {c.cells[1], 2048}}});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(machine->plan().reelSpinSizes, c.sizes);
    ASSERT_TRUE(finish());
  }
}

}  // namespace
