// What only Volt Village does: the battery, and the jackpot in the fuse boxes.
#include "machines/voltVillage/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kWild = 4096;

class VoltVillage : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("voltVillage")); }

  static TestAnswer boxes(int bucks, const char* more = "") {  // 40 coins on a line, and a jackpot of 6,000
    return {.cells = {{7, kWild}},
            .pays = {{0, 40, {5, 6, 7}}, {PayData::Bonus, 6000, {7}, "\"bucks\":" + std::to_string(bucks)}},
            .more = more};
  }
  bool until(const std::string& path) {
    return h.until([&] { return visible(path); }, 90 * 60);
  }
  int lit() const {
    int segments = 0;
    for (int i = 1; i <= 10; ++i) segments += visible("batteryLayer/Gage_" + std::to_string(i));
    return segments;
  }
};

TEST_F(VoltVillage, TheBatteryShowsTheChargeOnlyAfterTheSparks) {
  const std::pair<std::string, int> spins[] = {{"[4,3,2,1,2999]", 0},
                                               {"[4,3,2,1,3000]", 1},
                                               {"[4,3,2,1,29999]", 9},
                                               {"[4,3,2,1,9000]", 3},
                                               {"", 3},
                                               {"[4,3,2,1,4294967296]", 10},
                                               {"[4,3,2,1]", 0},
                                               {"[4,3,2,1,\"x\"]", 0},
                                               {"[]", 0}};
  for (const auto& [list, segments] : spins) {
    const int before = lit();
    answer({.cells = {{7, kWild}}, .more = list.empty() ? "" : "\"freewheel\":" + list});
    ASSERT_TRUE(reach(Step::Result));
    EXPECT_EQ(lit(), before) << list;
    ASSERT_TRUE(finish());
    seconds(1);
    EXPECT_EQ(lit(), segments) << list;
  }
}

TEST_F(VoltVillage, ALosingSpinIsBrisk) {
  answer();
  seconds(3.5f);
  EXPECT_FALSE(machine->spinActive());
}

TEST_F(VoltVillage, EachTierHasItsPopupAndIsPaidOnce) {
  const std::pair<TestAnswer, std::string> games[] = {{boxes(1), "jackpotMinorLayer"},
                                                      {boxes(2), "jackpotMajorLayer"},
                                                      {boxes(3), "jackpotMegaLayer"},
                                                      {boxes(2, R"("jackpot":1)"), "jackpotGrandLayer"}};
  for (const auto& [game, popup] : games) {
    answer(game);
    ASSERT_TRUE(until("bonusGameLayer"));
    EXPECT_EQ(lit(), 10);
    EXPECT_EQ(machine->heldBack(), 6000u);
    ASSERT_TRUE(until(popup));  // nobody picks: after a minute the boxes open by themselves
    EXPECT_EQ(text(popup + "/coinText"), "$ 6,000");
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
    EXPECT_EQ(lit(), 0);
    EXPECT_FALSE(visible(popup) || visible("bonusGameLayer") || visible("winFilmLayer"));
    for (const auto& box : part("bonusGameLayer")->children()) EXPECT_EQ(box->child("prize"), nullptr);
  }
}

TEST_F(VoltVillage, PickingWithTheStopButtonDoesNotSilenceTheBoxes) {
  answer({.pays = {{PayData::Bonus, 6000, {7}, R"("bucks":1)"}}});  // no line pays
  ASSERT_TRUE(until("bonusGameLayer"));
  pressStop();
  ASSERT_TRUE(machine->forceStopped());
  EXPECT_FALSE(machine->sound.isSoundStopState());
}

TEST_F(VoltVillage, AnUnknownTierIsPaidWithoutBoxes) {
  answer(boxes(7));
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), balance);
}

}  // namespace
