// Winter Wolves: its chained wolves and their shares, its teases, the big wolf, the looks of free spins.
#include "machines/winterWolves/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class WinterWolves : public ThemeTest {
 protected:
  // A full middle reel, with wild wolves on the cells 6 and 8.
  void winRespin() {
    answer({.cells = {{2, 256}, {7, 256}, {12, 256}, {6, 32768}, {8, 32768}},
            .more = R"("respin":1,"extras":[0,0,256,0,0,0,32768,256,32768,0,0,0,256,0,0])"});
    ASSERT_TRUE(finish());
    balance += kBet;
  }
};

TEST_F(WinterWolves, TwoChainedWolvesOnALineAddOnceAndTwiceItsPay) {
  ASSERT_TRUE(enter("winterWolves"));
  winRespin();
  EXPECT_EQ(shown(6), 2048);
  answer({.cells = {{5, 256}, {6, 2048}, {7, 256}, {8, 2048}},
          .pays = {{0, 80, {5, 6, 7, 8}, R"("oripay":20,"multiply":4)"}}});
  ASSERT_TRUE(finish());
  const auto& shares = static_cast<VezudoRoro*>(machine)->wildShares();
  ASSERT_EQ(shares.size(), 2u);
  EXPECT_EQ(shares[0].extraWin, 20u);
  EXPECT_EQ(shares[1].extraWin, 40u);
  EXPECT_EQ(shown(8), 2048);
  EXPECT_EQ(room.win, 80u);
  EXPECT_EQ(coins(), balance);
}

TEST_F(WinterWolves, ScattersAndTwoLinesOfWolvesLengthenTheReels) {
  ASSERT_TRUE(enter("winterWolves"));
  answer({.scatters = {1, 2}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector<int>{11, 17, 25, 70, 77}));

  winRespin();
  answer({.cells = {{0, 256}, {5, 1024}, {6, 2048}, {7, 256}, {8, 2048}},
          .pays = {{0, 10, {5, 6, 7, 8}}, {1, 10, {0, 6, 7, 8}}}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector<int>{11, 18, 25, 32, 77}));
}

TEST_F(WinterWolves, TheBigWolfComesBetweenTheCountAndThePopup) {
  ASSERT_TRUE(enter("winterWolves"));
  answer({.pays = {{0, kBet * 20, {5, 6, 7}}}});
  ASSERT_TRUE(reach(Step::WinPopup));
  EXPECT_EQ(states, (std::vector<int>{Step::Begin, Step::Bet, Step::Launch, Step::Reels, Step::Result, Step::AllPays,
                                      Step::CountAlone, VezudoRoro::kBigWolf, Step::WinPopup}));
}

TEST_F(WinterWolves, NoWolfThatIsChainedInAHurryCoversTheWordOfTheRespin) {
  ASSERT_TRUE(enter("winterWolves"));
  answer({.cells = {{2, 256}, {7, 256}, {12, 256}},
          .more = R"("respin":1,"extras":[0,0,256,0,0,0,0,256,0,0,0,0,256,0,0])"});
  ASSERT_TRUE(reach(Step::Reels));
  pressStop();
  const auto& shown = part("stickyLayer")->children();
  ASSERT_TRUE(h.until([&] { return shown.size() > 1; }, 300));
  EXPECT_GT(shown.front()->z(), shown.back()->z());
}

TEST_F(WinterWolves, LowSymbolsChangeTheirLookInFreeSpinsOnly) {
  ASSERT_TRUE(enter("winterWolves"));
  for (const int index : {0, 1}) {
    answer({.cells = {{0, 16}, {1, 8}}, .freeSpins = index * 3, .freeIndex = index});
    ASSERT_TRUE(finish());
    EXPECT_EQ(shown(0), 16 + index);
    EXPECT_EQ(shown(1), 8);
  }
}

}  // namespace
