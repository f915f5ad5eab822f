// Coin Arcade: its coins' labels, its tease, the order of its coin feature, and the big reel.
#include "machines/coinArcade/theme.h"

#include "machines/coinArcade/coins.h"
#include "tests/machines/machine_test.h"

namespace {

using namespace coin_arcade;
using Texts = std::vector<std::string>;

constexpr int kOne = kFirstValueCoin, kThirteen = 8388608, kMini = 4096;

class CoinArcade : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("coinArcade")); }
  VorarArar& arcade() { return *static_cast<VorarArar*>(machine); }

  // Six coins of one bet each. Three more land later: two in the second respin, one in the next.
  static TestAnswer feature() {
    return {.cells = {{0, kOne}, {1, kOne}, {2, kOne}, {5, kOne}, {6, kOne}, {7, kOne}},
            .pays = {{PayData::SecondBonus, 20 * kBet, {0, 1, 2, 3, 5, 6, 7, 11}},
                     {PayData::Bonus, 900, {8}, R"("bucks":3)"}},
            .more = R"("earn":1500,"extras":[32768,32768,32768,8388608,1,32768,32768,32768,4096,1,1,32768,1,1,1,)"
                    R"(2,264,1,2048])"};
  }

  // What a label reads, change by change, while the spin is in that state.
  Texts readings(const char* label, int state) {
    Texts all;
    EXPECT_TRUE(reach(state));
    h.until(
        [&] {
          if (part(label)->parent()->visible() && (all.empty() || all.back() != text(label)))
            all.push_back(text(label));
          return machine->spin().getState() != state;
        },
        60 * 60);
    return all;
  }
};

TEST(CoinArcadeLabels, DropFractionsAndStopAtTheLastLetter) {
  const std::pair<int64_t, const char*> rows[] = {{0, ""},          {950, "950"},    {62500, "62k"},
                                                  {999999, "999k"}, {1000000, "1m"}, {2'500'000'000'000, "2500b"}};
  for (const auto& [coins, label] : rows) EXPECT_EQ(getMultiCoinText(coins), label);
}

TEST_F(CoinArcade, TwoScattersLengthenEveryLaterReelAndOnlyHopefulOnesSound) {
  const struct {
    std::vector<int> scatters, lengths, sounds;
  } rows[] = {{{0, 2}, {12, 17, 22, 42, 62}, {1, 2, 1, 2, 1001}},
              {{3}, {12, 17, 22, 27, 32}, {2, 2, 2, 2, 1001}},
              {{0, 3, 4}, {12, 17, 22, 27, 47}, {1, 2, 2, 1, 1}}};
  for (const auto& row : rows) {
    answer({.cells = {{4, kOne}}, .scatters = row.scatters});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().reelSpinSizes, row.lengths);
    EXPECT_EQ(machine->plan().symbolEffectSoundKinds, row.sounds);
  }
}

TEST_F(CoinArcade, EachLandingGivesThreeRespinsAgain) {
  answer(feature());
  EXPECT_EQ(readings("respinDisplayLayer/spinText", Step::SplitCount),
            (Texts{"3", "2", "1", "3", "2", "3", "2", "1", "0"}));
  EXPECT_EQ(shown(3), kThirteen);
  EXPECT_EQ(shown(8), kMini);
  EXPECT_EQ(shown(11), kOne);
}

TEST_F(CoinArcade, AJackpotCoinHasItsOwnPopupAndTheSummaryTellsWhatThePanelHasCounted) {
  answer(feature());
  ASSERT_TRUE(h.until([&] { return visible("jackpot"); }, 90 * 60));
  EXPECT_EQ(text("jackpot/coinText"), "900");
  ASSERT_TRUE(reach(VorarArar::kFeatureEndState));
  EXPECT_EQ(text("respinWinLayer/winText"), "1,500");
  EXPECT_EQ(text("congratulation/coinText"), "$ 1,500");
  ASSERT_TRUE(hurry());
  EXPECT_EQ(states, (std::vector<int>{Step::Begin, Step::Bet, Step::Launch, Step::Reels, Step::Result, Step::SplitCount,
                                      VorarArar::kPaymentState, VorarArar::kFeatureEndState, Step::CountAlone,
                                      Step::WinPopup, Step::Pause, Step::Finished}));
  EXPECT_EQ(coins(), balance);
}

TEST_F(CoinArcade, AFullScreenCountsItsCoinsBesideTheGrand) {
  std::string extras = "1";
  for (int cell = 1; cell < kCells; ++cell) extras += ",1";
  TestAnswer full = {.symbols = std::vector(kCells, kOne),
                     .pays = {{PayData::SecondBonus, kCells * kBet, {}}, {PayData::Bonus, 15000, {0}, R"("bucks":0)"}},
                     .more = R"("earn":15450,"extras":[)" + extras + "]"};
  for (int cell = 0; cell < kCells; ++cell) full.pays[0].cells.push_back(cell);
  answer(full);
  ASSERT_TRUE(reach(VorarArar::kFeatureEndState));
  EXPECT_EQ(text("respinWinLayer/winText"), "15,450");
  EXPECT_EQ(text("congratulation/coinText"), "$ 15,450");
  ASSERT_TRUE(hurry());
  EXPECT_EQ(coins(), balance);
}

TEST_F(CoinArcade, AGrandOnTheSpinItselfHasNeitherRespinsNorACount) {
  answer({.symbols = std::vector(kCells, kOne),
          .pays = {{PayData::Bonus, 15000, {0}, R"("bucks":0)"}},
          .more = R"("earn":15000)"});
  ASSERT_TRUE(hurry());
  EXPECT_EQ(states,
            (std::vector<int>{Step::Begin, Step::Bet, Step::Launch, Step::Reels, Step::Result, Step::SplitCount,
                              VorarArar::kPaymentState, VorarArar::kFeatureEndState, Step::Pause, Step::Finished}));
  EXPECT_EQ(shown(14), kGrandCoin);
  EXPECT_EQ(room.win, 15000u);
  EXPECT_EQ(coins(), balance);
}

TEST_F(CoinArcade, TheBigCoinPaysOnce) {
  answer({.scatters = {0, 1, 2}, .pays = {{PayData::Scatters, 0, {5, 6, 7}}}, .freeSpins = 2});
  ASSERT_TRUE(hurry());
  TestAnswer big = {.pays = {{PayData::SecondBonus, 13 * kBet, {1, 2, 3, 6, 7, 8, 11, 12, 13}}},
                    .freeSpins = 2,
                    .freeIndex = 1,
                    .more = R"("earn":390,"extras":[1])"};
  for (const int cell : big.pays[0].cells) big.cells[cell] = kThirteen;
  answer(big);
  ASSERT_TRUE(reach(VorarArar::kFeatureEndState));
  EXPECT_EQ(arcade().getCurReelView(1)->symbolAt(0), kThirteen);
  EXPECT_EQ(arcade().getCurReelView(2), nullptr);
  EXPECT_EQ(text("respinWinLayer/winText"), "390");
}

TEST_F(CoinArcade, OddExtrasHoldNoSpinUp) {
  for (const char* extras : {"[]", "[32768]", R"(["x",1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,-1,9])",
                             "[1,1,1,-5,1,1,1,1,2048,1,1,1,1,1,1,1,264,7,16]"}) {
    TestAnswer odd = feature();
    odd.more = std::string(R"("earn":1500,"extras":)") + extras;
    answer(odd);
    ASSERT_TRUE(hurry()) << extras;
    EXPECT_EQ(coins(), balance) << extras;
    EXPECT_TRUE(visible("title") && !visible("coinLayer")) << extras;
  }
}

}  // namespace
