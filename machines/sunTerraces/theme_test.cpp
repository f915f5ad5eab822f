// What only Sun Terraces does: when the sun reel turns, when it is celebrated, and the bet buttons.
#include "machines/sunTerraces/theme.h"

#include "engine/core/log.h"
#include "tests/machines/machine_test.h"

namespace {

constexpr int kBlank = 32768;

class SunTerraces : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("sunTerraces")); }

  void win(const std::string& more, int first = 1) {
    answer({.cells = {{6, first}}, .pays = {{0, 50, {6}}}, .more = more});
  }
  static std::string wheel(int paid) { return engine::strf(R"("freewheel":[256,32768,%d,32768,512])", paid); }
};

TEST_F(SunTerraces, TheSunReelTurnsOnlyForAWholeResultAtTheHighestBet) {
  struct Case {
    int lines;
    std::string more;
    bool turns;
  };
  for (const Case& c : {Case{4, wheel(1024), true},
                        {2, wheel(1024), false},
                        {4, "", false},
                        {4, R"("freewheel":[])", false},
                        {4, R"("freewheel":[256,32768,1024,32768])", false},
                        {4, R"("freewheel":[256,"x",7,32768,512])", true}}) {
    model().setCurrentPayLines(c.lines);
    win(c.more);
    ASSERT_TRUE(reach(Step::Pays));
    seconds(1);
    EXPECT_EQ(machine->spin().getState() == Step::Pays, c.turns) << c.more;
    EXPECT_EQ(visible("bonusreel_cover"), !c.turns) << c.more;
    ASSERT_TRUE(finish());
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(SunTerraces, SmallMultipliersAreCelebratedOnlyInGoodCompany) {
  struct Case {
    int paid, first, jackpot;
    bool lit;
  };
  for (const Case& c : {Case{256, 1, 0, false},
                        {256, 16, 0, true},
                        {512, 16, 0, false},
                        {512, 1, 1, true},
                        {1024, 1, 0, true},
                        {8192, 1, 0, true},
                        {kBlank, 16, 1, false}}) {
    win(wheel(c.paid) + R"(,"jackpot":)" + std::to_string(c.jackpot), c.first);
    ASSERT_TRUE(reach(Step::Count));
    seconds(0.3f);
    EXPECT_TRUE(visible("winLayer"));
    EXPECT_EQ(visible("bonusLayer"), c.lit) << c.paid;
    ASSERT_TRUE(hurry());
    EXPECT_FALSE(visible("winLayer") || visible("bonusLayer"));
    EXPECT_EQ(part("reel1_line/light")->opacity(), 0);
  }
}

TEST_F(SunTerraces, ABetThatCannotBeSentIsNotTaken) {
  h.tap(part("bonusBetLayer/2xbetBtn"));
  EXPECT_EQ(model().getTotalBet(), 40);
  EXPECT_EQ(text("betText"), "4X");
}

TEST(SunTerracesStrip, BeginsWithABlankJustWhenTheResultDoes) {
  for (int start = 0; start < 157; ++start)
    for (const int first : {kBlank, 2048})
      EXPECT_EQ(VodAveri::getBonusBetSlotSpinArray(start, first).front() == kBlank, first == kBlank) << start;
}

}  // namespace
