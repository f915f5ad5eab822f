// Ember Hoard: its strips, which reels the eggs tease, and the lights of a win.
#include "machines/emberHoard/spin_strips.h"
#include "slot/core/reels/batch_reel.h"
#include "tests/machines/machine_test.h"

namespace {

using Strip = DragonsTreasureStrip;
constexpr int kBlank = Strip::kBlank, kEgg = 128;

class EmberHoardTest : public ThemeTest {
 protected:
  // Symbols in rows 1 and 3, blanks between; eggs on these cells.
  static std::vector<int> screen(const std::vector<int>& eggs) {
    std::vector<int> ids;
    for (int cell = 0; cell < 25; ++cell) ids.push_back(cell / 5 % 2 == 1 ? 1 << cell % 3 : kBlank);
    for (const int cell : eggs) ids[cell] = kEgg;
    return ids;
  }
};

TEST_F(EmberHoardTest, BlanksAlternateAlongEveryStripAndAFakeStopEndsSlowly) {
  const std::vector<int> model = {1, kBlank, 2, kBlank, 4, kBlank, 8, kBlank};
  const std::vector<int> results[] = {{kBlank, 16, kBlank, 32, kBlank}, {16, kBlank, 32, kBlank, 64}};
  int restarts = 0;
  for (int round = 0; round < 600; ++round) {
    const std::vector<int>& result = results[round % 2];
    const bool fakeStops = round % 5 != 0;
    Strip strip(model, result);
    if (round % 3 == 0) strip.createNormalSlotSpinArray(41);
    if (round % 3 == 1) strip.createBounsSpinArray(41, fakeStops);
    if (round % 3 == 2) strip.createInfinitySlotArray(6, fakeStops);
    const std::vector<int>& ids = strip.ids();
    ASSERT_EQ(std::vector(ids.begin() + 1, ids.begin() + 6), result);
    const auto empty = [](int id) { return id >= Strip::kBreak; };
    for (size_t i = 1; i < ids.size(); ++i) ASSERT_NE(empty(ids[i - 1]), empty(ids[i])) << round << " at " << i;
    const auto lastSlow = std::ranges::find(ids, Strip::kSlowDown);
    if (lastSlow == ids.end()) continue;
    ASSERT_TRUE(fakeStops);
    ASSERT_EQ(ids.size() % 6, 0u);
    ASSERT_TRUE(std::all_of(ids.begin(), lastSlow, [](int id) { return id == kBlank || id <= kEgg; }));
    restarts += std::ranges::count(ids, Strip::kSpeedUp) > 0;
  }
  EXPECT_GT(restarts, 0);
}

TEST_F(EmberHoardTest, TheThirdEggTeasesTheNextReelAndMakesTheOthersEndless) {
  ASSERT_TRUE(enter("emberHoard"));
  const std::pair<std::vector<int>, int> cases[] = {// eggs, first teased reel
                                                    {{5, 15, 6}, 2},
                                                    {{5, 6, 17}, 3},
                                                    {{5, 6, 8}, 4},
                                                    {{5, 6, 9}, 5},
                                                    {{0, 20, 6, 7}, 5}};
  for (const auto& [eggs, teased] : cases) {
    answer({.symbols = screen(eggs)});
    ASSERT_TRUE(reach(Step::Reels));
    for (int reel = 0; reel < 5; ++reel) EXPECT_EQ(machine->batchReel(reel)->isEndless(), reel > teased);
    for (int reel = 1; reel < 5; ++reel) {
      ASSERT_TRUE(h.until([&] { return !machine->getReelView(reel - 1)->isReelStopAnimation(); }, 3000));
      EXPECT_FALSE(machine->getReelView(reel)->isComplete());
      EXPECT_EQ(visible(numbered("bonusAccl%d", reel)), reel >= teased) << reel;
    }
    ASSERT_TRUE(finish());
    for (int cell = 0; cell < 25; ++cell) EXPECT_EQ(shown(cell), screen(eggs)[cell]);
  }
}

TEST_F(EmberHoardTest, AMarkerSlowsTheReelUntilThePlayerStopsIt) {
  ASSERT_TRUE(enter("emberHoard"));
  BatchReel& reel = *machine->batchReel(4);
  for (int tries = 0;; ++tries) {  // not every tease has one
    ASSERT_LT(tries, 40);
    answer({.symbols = screen({5, 6, 8})});
    ASSERT_TRUE(reach(Step::Reels));
    if (std::ranges::count(reel.strip(), Strip::kSlowDown) > 0) break;
    ASSERT_TRUE(hurry());
  }
  ASSERT_TRUE(h.until([&] { return reel.getVisibleTopSymbol() == Strip::kSlowDown; }, 3000));
  const int entry = reel.passingEntry();
  h.frames(20);
  EXPECT_LE(entry - reel.passingEntry(), 2);
  pressStop();
  h.frames(45);
  EXPECT_TRUE(reel.isComplete());
}

TEST_F(EmberHoardTest, TheLightsTellTheKindOfWin) {
  ASSERT_TRUE(enter("emberHoard"));
  const struct {
    TestPay pay;
    std::string led;
    bool winner;
  } cases[] = {{{PayData::Bonus, 90, {5}, R"("bucks":6)"}, "yellowLed", true},
               {{PayData::Bonus, 90, {5}, R"("bucks":5)"}, "yellowLed", false},
               {{PayData::Bonus, 90, {5}, R"("bucks":4)"}, "redLed", false},
               {{1, 90, {5, 6, 7}, R"("multiply":2)"}, "greenLed", false}};
  for (const auto& c : cases) {
    answer({.symbols = screen({}), .pays = {c.pay}});
    ASSERT_TRUE(reach(Step::Count));
    h.frames(2);
    for (const char* led : {"redLed", "greenLed", "violetLed", "yellowLed"}) EXPECT_EQ(visible(led), led == c.led);
    EXPECT_EQ(visible("fire"), c.winner);
    ASSERT_TRUE(finish());
    EXPECT_FALSE(visible("fire"));
    EXPECT_EQ(visible("winner6"), c.winner);
    EXPECT_NE(visible("jackpot6"), c.winner);
  }
}

}  // namespace
