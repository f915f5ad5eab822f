// The stage of a big win: what is cheered, when a greater word takes the place of the first, and how it ends.
#include "slot/core/pays/win_stage.h"

#include "slot/core/machine_fixture.h"

namespace {

using Machine = Walked<PlainMachine>;

class WinStageTest : public MachineTest {
 protected:
  static std::string spin(int coins, const std::string& more = "") { return more + win(static_cast<uint64_t>(coins)); }
  bool counts(const Machine* machine) {
    return h.until([&] { return machine->winCount.running(); }, 20 * 60);
  }
  static const std::string& word(const Machine* machine) { return machine->winCount.stage().word(); }
};

// The bet is 30 coins: a big win begins with 300, a mega win with 900.
TEST_F(WinStageTest, TheWordFollowsTheSum) {
  Machine* machine = enter<Machine>();
  ASSERT_TRUE(machine);
  struct Row {
    int coins;
    const char *first, *last;
  };
  for (const Row& r : {Row{270, "", ""}, Row{300, "word_bigwin", "word_bigwin"}, Row{899, "word_bigwin", "word_bigwin"},
                       Row{1500, "word_bigwin", "word_megawin"}}) {
    answer(spin(r.coins));
    ASSERT_TRUE(counts(machine));
    if (*r.first) {
      EXPECT_EQ(machine->winCount.figure()->text(), "0") << "not the sum before";
    }
    h.frames(60);
    EXPECT_EQ(machine->winCount.stage().up(), *r.first != 0) << r.coins;
    EXPECT_EQ(machine->winCount.stage().up() ? word(machine) : "", r.first) << r.coins;
    ASSERT_TRUE(h.until([&] { return !machine->winCount.running(); }, 60 * 60));
    EXPECT_EQ(word(machine), r.last) << r.coins;
    ASSERT_TRUE(play(machine));
    EXPECT_FALSE(machine->winCount.stage().up()) << r.coins;
  }
}

TEST_F(WinStageTest, TheWordIsNoGreaterThanThePopups) {
  struct Modest : Machine {
    bool isMegaWin() const override { return false; }  // its mega wins begin later
  };
  Modest* machine = enter<Modest>();
  ASSERT_TRUE(machine);
  answer(spin(1500));
  ASSERT_TRUE(counts(machine));
  ASSERT_TRUE(h.until([&] { return !machine->winCount.running(); }, 60 * 60));
  EXPECT_EQ(word(machine), "word_bigwin");
}

TEST_F(WinStageTest, AHurriedPlayerSeesTheWholeWinAndThenItsPopup) {
  Machine* machine = enter<Machine>();
  ASSERT_TRUE(machine);
  for (const int after : {60, 1}) {  // frames
    answer(spin(1500));
    ASSERT_TRUE(counts(machine));
    h.frames(after);
    machine->pressStop();
    h.frames(6);
    EXPECT_TRUE(machine->winCount.stage().up());
    EXPECT_EQ(word(machine), "word_megawin") << after;
    EXPECT_EQ(machine->winCount.figure()->text(), "1,500");
    h.frames(30);
    EXPECT_TRUE(machine->popupLayer(Popup::BigWin)->visible());
    EXPECT_FALSE(machine->winCount.stage().up());
    ASSERT_TRUE(play(machine));
  }
}

}  // namespace
