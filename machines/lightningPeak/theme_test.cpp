// What only Lightning Peak does: how far the lightning climbs and what waits for it, and the choice of free spins.
#include "machines/lightningPeak/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class LightningPeak : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("lightningPeak")); }

  void openNotice(int spins) {
    answer({.scatters = {0, 1, 3}, .freeSpins = spins, .more = numbered(R"("freewheel":[%d,0,0,0,0,0])", spins)});
    ASSERT_TRUE(reach(Step::Notice));
    seconds(4.2f);
  }
};

TEST_F(LightningPeak, StrikesOnceForEachStepAndHoldsThePays) {
  struct Case {
    const char* wheel;
    bool wins;
    int strikes, ends;
  };
  const Case cases[] = {{"[0,0,0,0,0,2048]", true, 1, 2048}, {"[0,0,0,0,0,16384]", true, 4, 16384},
                        {"[0,0,0,0,0,4096]", false, 0, 8},   {"[0,0,0,0,0,4]", true, 0, 8},
                        {"[0,0,0,0,0]", true, 0, 8},         {R"([0,0,0,0,0,"x"])", true, 0, 8}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.wheel);
    const std::string more = std::string(R"("freewheel":)") + c.wheel;
    if (c.wins)
      answer({.cells = {{12, 8}}, .pays = {{0, 20, {5, 6, 7}}}, .more = more});
    else
      answer({.cells = {{12, 8}}, .more = more});
    ASSERT_TRUE(reach(Step::Reels));
    int strikes = 0;
    bool lit = false;
    const auto watch = [&] {
      const bool bolt = part("effectLayer/reel2")->children().size() > 3;
      strikes += bolt && !lit;
      lit = bolt;
      return machine->spin().getState() > Step::Result;
    };
    ASSERT_TRUE(h.until(watch, 900));
    EXPECT_EQ(strikes, c.strikes);
    EXPECT_EQ(shown(12), c.ends);
    ASSERT_TRUE(finish());
  }
}

TEST_F(LightningPeak, FifteenSpinsOfferNoChoice) {
  openNotice(15);
  EXPECT_FALSE(visible("freeSpinNotice/pick"));
  seconds(61);
  EXPECT_EQ(machine->spin().getFreeSpinOption(), 0);
  EXPECT_EQ(text("freeSpinDisplay/totalText"), "15");
}

TEST_F(LightningPeak, WhoDoesNotChooseGetsHalfTheSpinsDoubled) {
  openNotice(17);
  seconds(61);
  EXPECT_EQ(machine->spin().getFreeSpinOption(), 2);
  EXPECT_EQ(text("freeSpinDisplay/totalText"), "9");
  EXPECT_TRUE(visible("freeSpinDisplay/super2x"));
}

TEST_F(LightningPeak, SpinsAddedAtOnceCountFromWhatWasChosen) {
  openNotice(16);
  EXPECT_EQ(text("freeSpinNotice/pick/mega3xSpin"), "6");
  h.tap(part("freeSpinNotice/pick/mega3xBtn"));
  ASSERT_TRUE(finish());
  answer({.freeSpins = 11, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(text("freeSpinDisplay/totalText"), "6");
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_EQ(text("freeSpinExtra/spinText"), "5");
  EXPECT_EQ(text("freeSpinDisplay/totalText"), "11");
  EXPECT_TRUE(finish());
}

}  // namespace
