// What only Vinyl Nights does: how long teased reels roll, which wilds are shown off and when, what the bulletin says.
#include "machines/vinylNights/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kWild = 2048, kWild2x = 8192, kWild3x = 16384;

class VinylNights : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("vinylNights")); }

  bool covered(int cell) {
    const engine::Node* holder = part(numbered("effectLayer/cell%d", cell));
    return holder && !holder->children().empty();
  }

  void winSeries() {
    answer({.scatters = {0, 1, 2}, .freeSpins = 8});
    ASSERT_TRUE(hurry());
  }
};

TEST_F(VinylNights, TwoScattersLengthenTheReelsBehindThemExceptInFreeSpins) {
  answer({.scatters = {0, 1}});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{22, 31, 60, 89, 118}));
  ASSERT_TRUE(finish());
  winSeries();
  answer({.scatters = {0, 1}, .freeSpins = 8, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{22, 31, 40, 49, 58}));
}

TEST_F(VinylNights, MultipliersAreRevealedInTurnAndOnceEach) {
  winSeries();
  answer({.cells = {{6, kWild3x}, {2, kWild2x}, {7, kWild}, {14, kWild2x}},
          .pays = {{0, 300, {5, 6, 7}}, {1, 200, {0, 6, 2}}, {2, 100, {10, 14}}},
          .freeSpins = 8,
          .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Result));
  seconds(2.3f);
  EXPECT_TRUE(covered(6));
  EXPECT_FALSE(covered(2));
  seconds(2.4f);
  EXPECT_TRUE(covered(2)) << "a wild that was shown before is no gap";
  EXPECT_EQ(machine->spin().getState(), Step::Result);
  seconds(0.5f);
  EXPECT_NE(machine->spin().getState(), Step::Result) << "neither the plain wild nor the one beyond a gap takes a turn";
  EXPECT_FALSE(covered(2) || covered(6));
}

TEST_F(VinylNights, TheBulletinSpellsOutThePay) {
  const std::pair<const char*, const char*> cases[] = {{R"("oripay":1000,"multiply":1)", "wins 1,000 x 2 = 2,000 "},
                                                       {R"("oripay":1000,"multiply":2)", "wins 2,000 (x2)"},
                                                       {R"("oripay":2000)", "wins 2,000 "},
                                                       {R"("oripay":0)", "wins 2,000 "}};
  for (const auto& [members, line] : cases) {
    answer({.cells = {{5, 512}, {6, 512}, {7, kWild}}, .pays = {{0, 2000, {5, 6, 7}, members}}});
    ASSERT_TRUE(reach(Step::Count));
    EXPECT_TRUE(covered(7)) << "the spin does not wait for the flash";
    EXPECT_EQ(text("bulletin/payout/winText"), line);
    EXPECT_EQ(text("bulletin/payout/countText"), "3");
    EXPECT_TRUE(visible("bulletin/payout/img_top2"));
    EXPECT_FALSE(visible("bulletin/guideText"));
    ASSERT_TRUE(hurry());
  }
}

TEST_F(VinylNights, TheBulletinCountsBonusesOnlyInTheirOwnPay) {
  answer({.cells = {{5, 512}, {6, 512}, {7, 512}},
          .scatters = {0, 1, 2, 4},
          .pays = {{0, 100, {5, 6, 7}}, {PayData::Scatters, 0, {10, 11, 12, 14}}},
          .freeSpins = 15});
  ASSERT_TRUE(reach(Step::Count));
  EXPECT_EQ(text("bulletin/payout/countText"), "4");
  EXPECT_EQ(text("bulletin/payout/winText"), "wins 15 free spins");
  EXPECT_TRUE(visible("bulletin/payout/img_scatter"));
  seconds(2);
  EXPECT_EQ(text("bulletin/payout/countText"), "3");
  EXPECT_TRUE(visible("bulletin/payout/img_top2"));
}

}  // namespace
