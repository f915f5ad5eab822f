// What only Lost Compass does: respins over reels of unequal height, and a prize that is in no pay.
#include "machines/lostCompass/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class LostCompass : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("lostCompass")); }

  static std::string record(int code, int value, const std::map<int, int>& held = {}, int cells = 42) {
    std::string text = R"("numwheel":44,"freewheel":[)";
    for (int cell = 0; cell < cells; ++cell) text += std::to_string(held.contains(cell) ? held.at(cell) : 0) + ",";
    return text + std::to_string(code) + "," + std::to_string(value) + "]";
  }
  void respin(int left, const std::map<int, int>& held) {
    answer({.cells = held, .freeSpins = 2, .freeIndex = 2 - left, .more = record(100003, left, held)});
  }
  bool holds(int reel, int row) const {
    const engine::Node* layout = part(numbered("reelFg%d", reel));
    return layout->visible() && layout->child(row)->visible();
  }
};

TEST_F(LostCompass, RespinsCostOneBetAndAFullReelTurnsBriefly) {
  // Reel 1 is full; cell 26 is the last row of reel 2, and cell 32 lies below it.
  const std::map<int, int> held = {{1, 1024}, {7, 1024}, {13, 2048}, {19, 1024}, {26, 2048}, {32, 1024}};
  const std::vector<int> first = {21, 131, 163, 196, 230, 265}, later = {21, 26, 58, 91, 125, 160};
  for (int left = 2; left >= 0; --left) {
    respin(left, held);
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(machine->plan().reelSpinSizes, left == 2 ? first : later);
    EXPECT_EQ(coins(), kCoins - kBet);
    EXPECT_EQ(holds(2, 4), left < 2);
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->isNewRequest(), left == 0);
    EXPECT_EQ(std::ranges::count(states, Step::Notice), 0);
  }
  EXPECT_EQ(text("respinLayer/respinText"), "2");
  answer();
  ASSERT_TRUE(finish());
  EXPECT_FALSE(holds(2, 4));
  EXPECT_TRUE(machine->symbolNode(26)->visible());
}

TEST_F(LostCompass, RespinsThatNeverComeDoNotLockTheMachine) {
  respin(2, {{1, 1024}});
  ASSERT_TRUE(finish());
  seconds(16);
  EXPECT_TRUE(machine->isNewRequest());
}

TEST_F(LostCompass, TheNeedleFindsACoinPrizeWhichIsBookedEvenWithoutASegment) {
  for (const auto& [bets, segment] : {std::pair{20, 0}, {5, 2}, {10, 5}, {15, 7}, {25, -1}}) {
    const int prize = bets * static_cast<int>(kBet);
    balance += prize;
    answer({.pays = {{0, 40, {6, 13, 14}}}, .more = record(100001, prize)});
    ASSERT_TRUE(reach(Step::Count));
    EXPECT_EQ(machine->getLastCoin(), balance - prize);
    ASSERT_TRUE(h.until([&] { return visible("compassLayer"); }, 600));
    EXPECT_EQ(coins(), balance - prize - 40) << "the top bar counts all at once";
    ASSERT_TRUE(h.until([&] { return machine->getTotalWinCoin() != 40; }, 60 * 60));
    EXPECT_NEAR(part("compassLayer/compass")->rotation(), 720 + 36 * segment - 49.5, 16);
    ASSERT_TRUE(hurry());
    EXPECT_EQ(machine->getTotalWinCoin(), 40u + prize);
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(LostCompass, ACoinPrizeCountsOnceInTheSumOfASeries) {
  answer({.pays = {{PayData::Scatters, 0, {0}, R"("freegame":3)"}}, .freeSpins = 3, .more = record(100002, 10)});
  answer({.freeSpins = 3, .freeIndex = 1});
  balance += 150;
  answer({.freeSpins = 3, .freeIndex = 2, .more = record(100001, 150)});
  answer({.freeSpins = 3, .freeIndex = 3});
  ASSERT_TRUE(reach(Step::Summary));
  EXPECT_EQ(machine->spin().getTotalWinCoin(), 150u);
  ASSERT_TRUE(hurry());
  EXPECT_EQ(coins(), balance);
}

TEST_F(LostCompass, ARecordOfAnotherLengthMakesAnOrdinarySpin) {
  for (const int cells : {41, 43}) {
    const auto* spin = dynamic_cast<DrJonesSpinData*>(answer({.more = record(100001, 100001, {}, cells)}));
    ASSERT_TRUE(spin);
    EXPECT_FALSE(spin->isCompass());
  }
}

TEST_F(LostCompass, OnlyAChainOfThreeStaysLit) {
  for (const auto& [reels, lit] : {std::pair{std::vector{0, 1, 3}, false}, {{0, 1, 2}, true}}) {
    answer({.scatters = reels});
    ASSERT_TRUE(h.until([&] { return visible("reelFreeAccel1"); }, 300));
    ASSERT_TRUE(reach(Step::Pays));
    EXPECT_EQ(visible("reelFreeAccel0"), lit);
    EXPECT_FALSE(visible("reelFreeAccel3"));
    ASSERT_TRUE(finish());
  }
}

}  // namespace
