// What only Sunny Cove does: how scatters and the wave set the reels' lengths, its boards, and its two ways to add
// spins.
#include "machines/sunnyCove/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kWild = 512, kOne = 1024, kTwo = 2048, kBoard = 4096;

class SunnyCove : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("sunnyCove")); }

  std::vector<int> lengths() const { return machine->plan().reelSpinSizes; }
};

TEST_F(SunnyCove, ScattersAndChanceSetTheReelsLengths) {
  const struct {
    std::map<int, int> cells;
    std::string more;
    std::vector<int> lengths;
    bool fourthLands;
  } cases[] = {
      {{}, R"("freewheel":[])", {21, 25, 29, 33, 37}, false},
      {{{1, kOne}, {3, kOne}}, "", {21, 25, 49, 73, 77}, false},
      {{{2, kTwo}, {3, kOne}}, "", {21, 25, 29, 53, 57}, true},
      {{{1, kOne}}, R"("freewheel":[1])", {120, 120, 120, 120, 120}, false},
      {{{1, kTwo}, {3, kOne}}, R"("freewheel":[2])", {140, 110, 140, 120, 140}, true},
      {{{1, kOne}, {4, kWild}, {9, kWild}, {14, kWild}}, R"("freewheel":[1,"x"])", {140, 110, 140, 140, 120}, false}};
  for (const auto& c : cases) {
    answer({.cells = c.cells, .more = c.more});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(lengths(), c.lengths) << c.more;
    EXPECT_EQ(machine->plan().lands(3), c.fourthLands) << c.more;
    ASSERT_TRUE(hurry());
  }
}

TEST_F(SunnyCove, StopPreventsTheWaveButCannotCutIt) {
  const TestAnswer chance = {.cells = {{2, kWild}, {7, kWild}, {12, kWild}}, .more = R"("freewheel":[1])"};
  answer(chance);
  ASSERT_TRUE(reach(Step::Reels));
  pressStop();
  EXPECT_FALSE(h.until([&] { return visible("chanceAni"); }, 300));
  ASSERT_TRUE(finish());

  answer(chance);
  ASSERT_TRUE(h.until([&] { return visible("chanceAni"); }, 300));
  pressStop();
  EXPECT_FALSE(machine->forceStopped());
  ASSERT_TRUE(finish());
  EXPECT_EQ((std::vector{shown(2), shown(7), shown(12)}), (std::vector{-1, kBoard, -1}));
  EXPECT_TRUE(visible("reel2_ani/spriteWildStandWaiting"));
}

TEST_F(SunnyCove, APayOnLineMinusThreeAnnouncesAddedSpinsWithDontWorry) {
  answer({.freeSpins = 1});
  ASSERT_TRUE(reach(Step::Notice));
  answer({.pays = {{-3}}, .freeSpins = 4, .freeIndex = 1});
  ASSERT_TRUE(h.until([&] { return visible("dontWorryLayer"); }, 90 * 60));
  EXPECT_EQ(lengths(), (std::vector{4, 21, 25, 29, 4}));
  EXPECT_FALSE(visible("freeSpinExtra"));
  EXPECT_EQ(text("freeSpinDisplay/freespinText"), "3");
  EXPECT_TRUE(visible("reel4_freespin_ani/spriteWildStandWaiting"));

  answer({.freeSpins = 6, .freeIndex = 2});
  ASSERT_TRUE(h.until([&] { return visible("freeSpinExtra"); }, 60 * 60));
  EXPECT_FALSE(visible("dontWorryLayer"));
  EXPECT_EQ(text("freeSpinExtra/freespinText"), "+ 2");
}

}  // namespace
