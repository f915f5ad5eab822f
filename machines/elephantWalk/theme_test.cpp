// Elephant Walk: teased reels, the course of its respins, and the wheel.
#include "machines/elephantWalk/theme.h"

#include "tests/machines/machine_test.h"

namespace {

using ElephantWalk = ThemeTest;

// The lotus on all cells of the reels from 3 to `last`.
std::map<int, int> stacked(int last, std::map<int, int> cells = {}) {
  for (int cell = 0; cell < 36; ++cell)
    if (cell % 6 >= 3 && cell % 6 <= last) cells.try_emplace(cell, 256);
  return cells;
}

TEST_F(ElephantWalk, ScattersFromTheLeftAndFullStacksLengthenTheTallReels) {
  ASSERT_TRUE(enter("elephantWalk"));
  const struct {
    std::map<int, int> cells;
    std::vector<int> lengths;
  } rows[] = {{{{0, 4096}, {1, 4096}, {3, 4096}}, {17, 22, 27, 32, 38, 43}},
              {{{0, 4096}, {1, 4096}, {2, 4096}}, {17, 22, 27, 72, 78, 84}},
              {stacked(4, {{9, 2048}}), {17, 22, 27, 32, 38, 83}},
              {stacked(4, {{9, 512}}), {17, 22, 27, 32, 38, 43}},
              {stacked(4, {{0, 4096}, {1, 4096}, {2, 4096}}), {17, 22, 27, 72, 78, 123}}};
  for (const auto& row : rows) {
    answer({.cells = row.cells, .more = R"("extras":[256])"});
    ASSERT_TRUE(finish());
    EXPECT_EQ(machine->plan().reelSpinSizes, row.lengths);
  }
}

TEST_F(ElephantWalk, SymbolsStickBesideTheGiantUntilTheLastRespinStops) {
  ASSERT_TRUE(enter("elephantWalk"));
  constexpr char kFirstReel[] = R"("extras":[256,256,0,0,256,0,0,256,0,0,0,0,0,256])";
  answer({.cells = stacked(5), .more = std::string(R"("respin":2,)") + kFirstReel});
  ASSERT_TRUE(finish());
  EXPECT_EQ(states, (std::vector<int>{Step::Begin, Step::Bet, Step::Launch, Step::Reels, Step::Result, Step::Sticky,
                                      Step::Pays, Step::Respin, Step::Pause, Step::Finished}));
  EXPECT_EQ(part("stickyLayer")->children().size(), 4u);  // three cells and the giant
  EXPECT_FALSE(machine->getReelView(4)->visible());

  for (const char* respin : {R"("respin":1,)", ""}) {
    balance += kBet;
    answer({.cells = stacked(5), .more = std::string(respin) + kFirstReel});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(coins(), balance);
    EXPECT_EQ(machine->plan().size(3), 0);
    EXPECT_FALSE(visible("reelAccel0"));
    EXPECT_TRUE(visible("reelAccel1"));
    EXPECT_EQ(part("stickyLayer")->children().size(), 4u);
    ASSERT_TRUE(finish());
  }
  EXPECT_TRUE(part("stickyLayer")->children().empty());
  EXPECT_TRUE(machine->getReelView(4)->visible());
}

TEST_F(ElephantWalk, RespinsThatBreakOffGiveTheTallReelsBack) {
  for (const char* extras : {"[]", "[256]", R"(["x",7])"}) {
    ASSERT_TRUE(enter("elephantWalk"));
    answer({.cells = stacked(5), .more = R"("respin":2,"extras":[256,256])"});
    ASSERT_TRUE(finish());
    answer({.more = std::string(R"("extras":)") + extras});
    ASSERT_TRUE(finish());
    EXPECT_TRUE(machine->getReelView(4)->visible());
    EXPECT_TRUE(part("stickyLayer")->children().empty());
  }
}

TEST_F(ElephantWalk, ARespinThatWasLeftShowsTheGiantBeforeTheReelsTurn) {
  const struct {
    int last;
    const char* respin;
    bool resumed;
  } rows[] = {{5, R"("respin":1,)", true}, {5, "", true}, {4, "", false}, {5, R"("respin":2,)", false}};
  for (const auto& row : rows) {
    ASSERT_TRUE(enter("elephantWalk"));
    answer({.cells = stacked(row.last),
            .freeSpins = 10,
            .freeIndex = 2,
            .more = std::string(row.respin) + R"("extras":[256])"});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(visible("stickyLayer/bigSymbol"), row.resumed) << row.last << row.respin;
  }
}

TEST_F(ElephantWalk, TheLastRespinOfAPaidSpinIsKnownByTheEnterAnswerAndTakesNoBet) {
  for (const bool left : {true, false}) {
    ASSERT_TRUE(enter("elephantWalk", left ? R"("respin":1)" : ""));
    const auto before = coins();
    answer({.cells = stacked(5), .more = R"("extras":[256])"});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(visible("stickyLayer/bigSymbol"), left);
    EXPECT_EQ(coins() == before, left);
  }
}

TEST_F(ElephantWalk, TheWheelStopsOnItsKindByItselfAndStopCannotSkipIt) {
  for (const auto& [kind, angle] : std::map<int, int>{{1, 45}, {3, 135}, {4, 0}, {9, 0}}) {
    ASSERT_TRUE(enter("elephantWalk"));
    answer({.freeSpins = 12, .more = R"("extras":[256],"freekind":)" + std::to_string(kind)});
    ASSERT_TRUE(reach(Step::Notice));
    seconds(10);
    pressStop();
    seconds(62);
    EXPECT_EQ(std::lround(-part("freeSpinNotice/wheelLayer/wheel")->rotation()) % 180, angle);
    EXPECT_TRUE(visible("freeSpinNotice/congLayer/12"));
    EXPECT_EQ(visible("freeSpinNotice/congLayer/symSprite"), kind != 9);
    EXPECT_EQ(states.back(), Step::Notice);
    EXPECT_TRUE(finish());
  }
}

}  // namespace
