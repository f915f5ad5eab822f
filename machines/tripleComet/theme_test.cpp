// What only Triple Comet does: where the wheel stops, what the saucers show, and the count of a doubled win.
#include "machines/tripleComet/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kSaucer = 128, kWheel = 256;

class TripleComet : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("tripleComet")); }

  std::string missed(int cell) {
    const auto* label = machine->symbolNode(cell)->child<engine::Label>("prize");
    return label ? label->text() : "";
  }
};

TEST_F(TripleComet, TheWheelTurnsToItsValueAndOnlyAFlaggedGrandIsAJackpot) {
  const struct {
    const char* more;
    float turn;
    bool jackpot;
  } cases[] = {{R"("numwheel":3,"freewheel":[1,1,900])", 1062, false},
               {R"("numwheel":3,"freewheel":[1,1,-8])", 864, true},
               {R"("numwheel":3,"freewheel":[1,1,-9])", 720, false},
               {R"("numwheel":3,"freewheel":[1,1,-9],"jackpot":1)", 720, true},
               {R"("numwheel":3,"freewheel":[1,1])", 1080, false}};
  for (const auto& c : cases) {
    answer({.cells = {{8, kWheel}}, .pays = {{PayData::Bonus, 90, {8}}}, .more = c.more});
    ASSERT_TRUE(reach(Step::Result));
    seconds(3 + 60 + 1 + 8.5f + 0.5f);
    EXPECT_NEAR(part("wheelDisplayLayer/clipper/wheel")->rotation(), c.turn, 0.1f) << c.more;
    ASSERT_TRUE(reach(Step::Count));
    EXPECT_EQ(visible("winning"), c.jackpot) << c.more;
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(TripleComet, ThePickedSaucerShowsHalfOfAFreeSpinsPayAndTheOthersTheRest) {
  answer({.freeSpins = 2});
  ASSERT_TRUE(hurry());
  answer({.cells = {{3, kSaucer}, {7, kSaucer}, {11, kSaucer}},
          .pays = {{PayData::SecondBonus, 3000, {3, 7, 11}}},
          .freeSpins = 2,
          .freeIndex = 1,
          .more = R"("numwheel":3,"freewheel":[1,1,300,150,500])"});
  ASSERT_TRUE(reach(Step::Result));
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{36, 49, 112}));
  seconds(3.2f);
  EXPECT_FALSE(visible("freeSpinDisplay/double"));
  h.tap(part("pickLayer/pos_11/pickBtn"));
  h.tap(part("pickLayer/pos_3/pickBtn"));  // too late
  seconds(1.6f);
  EXPECT_EQ(text("pickLayer/pos_11/pickBtn/prize"), "150");
  EXPECT_EQ((std::set{missed(3), missed(7)}), (std::set<std::string>{"300", "500"}));
  ASSERT_TRUE(reach(Step::Count));
  EXPECT_EQ(missed(3), "");
  EXPECT_TRUE(visible("freeSpinDisplay/double"));

  seconds(0.85f * machine->getCoinAnimationDuration());
  EXPECT_EQ(machine->winCount.figure()->text(), "1,500");
  pressStop();
  EXPECT_EQ(machine->winCount.figure()->text(), "3,000");
}

// Each time anew, though it has lain over everything while it turned.
TEST_F(TripleComet, TheWheelIsSeenAsItRises) {
  const auto picture = [&] {
    const std::string file = folder.path() + "shot.png";
    EXPECT_TRUE(h.shot(file));
    return engine::files().read(file).value_or("");
  };
  for (int wheel = 1; wheel <= 2; ++wheel) {
    answer(
        {.cells = {{8, kWheel}}, .pays = {{PayData::Bonus, 90, {8}}}, .more = R"("numwheel":3,"freewheel":[1,1,900])"});
    ASSERT_TRUE(reach(Step::Result));
    seconds(5);
    const std::string seen = picture();
    engine::setVisible(part("wheelDisplayLayer/clipper"), false);
    EXPECT_NE(picture(), seen) << "wheel " << wheel;
    engine::setVisible(part("wheelDisplayLayer/clipper"), true);
    ASSERT_TRUE(hurry());
  }
}

TEST_F(TripleComet, APickWithoutSaucersDoesNotHoldTheSpin) {
  answer({.pays = {{PayData::SecondBonus, 1500, {}}}, .more = R"("numwheel":3,"freewheel":[1,1,150])"});
  ASSERT_TRUE(reach(Step::Result));
  seconds(3.2f);
  EXPECT_NE(machine->spin().getState(), Step::Result);
}

}  // namespace
