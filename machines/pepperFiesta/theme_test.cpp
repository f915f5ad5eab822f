// Which cells the chilli field takes, and how a spin with a bonus game is booked in two parts.
#include <set>

#include "machines/pepperFiesta/bonus_layer.h"
#include "tests/machines/machine_test.h"

namespace {

using Field = std::vector<BonusIndex>;
using PepperFiestaTest = ThemeTest;
constexpr int kBonus = 8192;

TEST(PepperFiestaCells, AreTrimmedToThePrizes) {
  const struct {
    Field marked, left;
  } cases[] = {
      {{{0, 0}, {0, 1}, {2, 0}, {2, 1}, {4, 0}, {4, 1}}, {{0, 0}, {2, 0}, {4, 0}, {4, 1}}},
      {{{0, 0}, {0, 1}, {0, 2}, {2, 1}, {2, 2}}, {{0, 0}, {0, 2}, {2, 1}}},
      {{{0, 0}, {0, 1}, {0, 2}, {2, 1}}, {{0, 0}, {2, 1}}},
      {{{0, 2}, {2, 1}, {4, 0}}, {{0, 2}, {2, 1}}},
  };
  for (auto [marked, left] : cases) {
    trimBonusCells(marked, left.size());
    EXPECT_EQ(marked, left);
  }
}

TEST(PepperFiestaCells, EveryPrizeGetsOneAndOnlyAFullFieldEndsWithoutAnEmptyRespin) {
  const Field start = {{0, 1}, {2, 0}, {4, 2}};
  for (size_t prizes = 3; prizes <= 15; ++prizes) {
    const std::vector<Field> respins = drawBonusRespins(start, prizes);
    std::set<BonusIndex> taken(start.begin(), start.end());
    for (const Field& fresh : respins) {
      EXPECT_LE(fresh.size(), 3u);
      EXPECT_EQ(fresh.empty(), &fresh == &respins.back() && prizes < 15);
      for (const BonusIndex cell : fresh) EXPECT_TRUE(taken.insert(cell).second);
    }
    EXPECT_EQ(taken.size(), prizes);
  }
}

TEST_F(PepperFiestaTest, LinesAreCountedBeforeTheFieldAndItsPrizesAfterIt) {
  ASSERT_TRUE(enter("pepperFiesta"));
  answer({.cells = {{0, kBonus}, {7, kBonus}, {14, kBonus}},
          .pays = {{0, 2000, {5, 6, 7}}, {PayData::Bonus, 900, {0, 7, 14}}},
          .more = R"("numwheel":1,"freewheel":[10,30,20,30])"});
  ASSERT_TRUE(reach(Step::Pays));
  EXPECT_EQ(machine->spin().getPays().front()->getLine(), -2);
  ASSERT_TRUE(reach(Step::Bonus));
  EXPECT_EQ(room.win, 2000u);
  EXPECT_EQ(coins(), balance - 900);
  ASSERT_TRUE(h.until([&] { return visible("bonusWinLayer"); }, 3000));
  EXPECT_EQ(text("bonusLayer/bonusPointText"), "90");
  EXPECT_EQ(text("bonusWinLayer/lineBetText"), "90");
  EXPECT_EQ(text("bonusWinLayer/coinText"), "$900");
  ASSERT_TRUE(hurry());
  EXPECT_EQ(room.win, 2900u);
  EXPECT_EQ(coins(), balance);
  EXPECT_FALSE(visible("bonusLayer"));
}

TEST_F(PepperFiestaTest, TheSumOfASeriesHasBothPartsOfItsBonusSpins) {
  ASSERT_TRUE(enter("pepperFiesta"));
  const char* field = R"("numwheel":1,"freewheel":[30,30,30])";
  answer(
      {.pays = {{PayData::Scatters, 60, {1, 2, 3}}, {PayData::Bonus, 900, {0, 7, 14}}}, .freeSpins = 1, .more = field});
  ASSERT_TRUE(reach(Step::Pays));
  seconds(1);
  EXPECT_FALSE(machine->winCount.figure()->parent()->visible()) << "the field tells the same";
  ASSERT_TRUE(finish());
  answer(
      {.pays = {{0, 40, {5, 6, 7}}, {PayData::Bonus, 900, {0, 7, 14}}}, .freeSpins = 1, .freeIndex = 1, .more = field});
  ASSERT_TRUE(reach(Step::Pays));
  seconds(1);
  EXPECT_EQ(machine->winCount.figure()->parent()->opacity(), 255) << "what the lines pay is told";
  ASSERT_TRUE(reach(Step::Bonus));
  EXPECT_EQ(machine->getPrevTotalWinCoin(), 1000u);
  EXPECT_EQ(machine->getTotalWinCoin(), 1900u);
  ASSERT_TRUE(reach(Step::Summary));
  EXPECT_EQ(machine->getCurrentTotalWinCoin(), 1900u);
  ASSERT_TRUE(hurry());
  EXPECT_EQ(coins(), balance);
}

TEST_F(PepperFiestaTest, StopClosesTheNoticeAndAddedSpinsAreCountedOnlyOnceTheyAreTold) {
  ASSERT_TRUE(enter("pepperFiesta"));
  answer({.freeSpins = 2});
  ASSERT_TRUE(reach(Step::Notice));
  seconds(1);
  pressStop();
  seconds(1);
  EXPECT_FALSE(visible("freeSpinNotice"));
  ASSERT_TRUE(finish());
  answer({.freeSpins = 7, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Counted));
  EXPECT_EQ(text("freeSpinDisplay/totalText"), "2");
  ASSERT_TRUE(finish());
  EXPECT_EQ(text("freeSpinDisplay/totalText"), "7");
  EXPECT_EQ(text("freeSpinDisplay/countText"), "6");
}

TEST_F(PepperFiestaTest, OddPrizeListsEndTheSpinAndCostNoCoin) {
  ASSERT_TRUE(enter("pepperFiesta"));
  for (const char* more : {R"("numwheel":1)", R"("numwheel":1,"freewheel":[])", R"("numwheel":1,"freewheel":["x",10])",
                           R"("numwheel":1,"freewheel":[10,10,10,10,10,10,10,10,10,10,10,10,10,10,10,10,10])"}) {
    answer(
        {.cells = {{0, kBonus}, {7, kBonus}, {14, kBonus}}, .pays = {{PayData::Bonus, 100, {0, 7, 14}}}, .more = more});
    ASSERT_TRUE(hurry()) << more;
    EXPECT_EQ(coins(), balance) << more;
  }
}

}  // namespace
