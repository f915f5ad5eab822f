// How far the fire runs, what follows it, and the turns that the boxes take.
#include "tests/machines/machine_test.h"

namespace {

constexpr int kHot = 0x20000;

class RoseCastleTest : public ThemeTest {
 protected:
  static std::map<int, int> burning(const std::vector<int>& reels) {
    std::map<int, int> cells;
    for (const int reel : reels)
      for (int row = 0; row < 3; ++row) cells[row * 5 + reel] = kHot + (1 << row);
    return cells;
  }
  static TestPay blaster(int bucks) { return {PayData::Bonus, 200, {0, 1, 2}, "\"bucks\":" + std::to_string(bucks)}; }
};

TEST_F(RoseCastleTest, OnlyARunFromTheLeftLengthensTheReels) {
  const struct {
    std::vector<int> reels;
    int bucks;
    std::vector<int> more;  // than the reel to the left, from the third on
  } cases[] = {{{0, 1}, 0, {30, 8, 8}},
               {{1, 2}, 0, {12, 12, 12}},
               {{0, 1, 2}, 0, {12, 12, 12}},
               {{0, 1, 2}, 1, {30, 30, 8}},
               {{}, 2, {30, 30, 30}}};
  ASSERT_TRUE(enter("roseCastle"));
  for (const auto& c : cases) {
    answer({.cells = burning(c.reels), .pays = c.bucks ? std::vector{blaster(c.bucks)} : std::vector<TestPay>()});
    ASSERT_TRUE(reach(Step::Reels));
    std::vector<int> more;
    for (const int reel : {2, 3, 4}) more.push_back(machine->plan().size(reel) - machine->plan().size(reel - 1));
    EXPECT_EQ(more, c.more);
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(RoseCastleTest, TheLastTwoRowsOfTheAnswerPeepInAboveAndBelow) {
  ASSERT_TRUE(enter("roseCastle"));
  answer({.cells = {{0, 1}, {5, 2}, {10, 4}, {15, 64}, {20, kHot + 128}}});
  ASSERT_TRUE(finish());
  std::vector<int> downward;
  for (int row = -1; row <= 3; ++row)
    downward.push_back(machine->getReelView(0)->getSymbolSprite(row)->userObject<SymbolData>()->shown);
  EXPECT_EQ(downward, (std::vector{64, 1, 2, 4, kHot + 128}));
}

TEST_F(RoseCastleTest, FramesTakeTurnsWithThePaysUntilTheNextSpin) {
  ASSERT_TRUE(enter("roseCastle"));
  answer({.cells = burning({0, 1, 2}), .pays = {blaster(1), {0, 20, {5, 6, 7}}, {1, 10, {0, 1, 2}}}});
  ASSERT_TRUE(reach(Step::Pays));
  ASSERT_TRUE(h.until([&] { return machine->payCycle.shown() == 0; }, 200));
  ASSERT_TRUE(h.until([&] { return visible("ProgressiveLayer"); }, 200));
  seconds(3);  // the turns rest while the popup is up
  EXPECT_TRUE(machine->payCycle.shown() < 0 && visible("reelMinorWin3"));
  ASSERT_TRUE(h.until([&] { return machine->payCycle.shown() == 1; }, 600));
  seconds(1);
  for (const int pay : {-1, 2, -1, 1}) {  // the blaster's own pay is shown only once
    seconds(2);
    EXPECT_EQ(machine->payCycle.shown(), pay);
    EXPECT_EQ(visible("reelMinorWin3"), pay < 0);
  }
  EXPECT_FALSE(visible("reelMinorWin4"));
  ASSERT_TRUE(hurry());
  ASSERT_TRUE(h.until([&] { return visible("reelMinorWin1"); }, 300));
  answer();
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_FALSE(visible("reelMinorWin1"));
}

TEST_F(RoseCastleTest, ABlasterAloneDarkensNoReel) {
  ASSERT_TRUE(enter("roseCastle"));
  answer({.cells = burning({0, 1, 2}), .pays = {blaster(1)}});
  ASSERT_TRUE(reach(Step::Pays));
  ASSERT_TRUE(h.until(
      [&] {
        EXPECT_LT(machine->payCycle.shown(), 0);
        return visible("ProgressiveLayer");
      },
      200));
}

TEST_F(RoseCastleTest, TheBoxesKeepTheirPaceAfterJackpots) {
  ASSERT_TRUE(enter("roseCastle"));
  for (int i = 0; i < 2; ++i) {
    answer({.pays = {blaster(3)}, .more = R"("jackpot":1)"});
    ASSERT_TRUE(finish());
  }
  seconds(1);
  ASSERT_TRUE(h.until([&] { return visible("BoxLayer/MegaBlasterLayer"); }, 600));
  seconds(1.5f);
  for (const std::string now : {"Mega", "Minor", "Major", "Mega"}) {
    for (const std::string box : {"Minor", "Major", "Mega"})
      EXPECT_EQ(visible("BoxLayer/" + box + "BlasterLayer"), box == now);
    seconds(3);
  }
}

}  // namespace
