// What the wheel's total shows step by step, answers that give no wheel, and how far teased reels roll.
#include <cmath>

#include "tests/machines/machine_test.h"

namespace {

constexpr int kScatter = 4096, kBonus = 8192;

class LanternPatchTest : public ThemeTest {
 protected:
  void bonus(const std::string& members) {
    answer({.cells = {{6, kBonus}, {7, kBonus}, {8, kBonus}},
            .pays = {{PayData::Bonus, 6000, {6, 7, 8}}},
            .more = members});
  }
  bool pressUntil(const char* node) {
    for (int i = 0; i < 300 && !visible(node); ++i) {
      pressStop();
      seconds(0.2f);
    }
    return visible(node);
  }
};

TEST_F(LanternPatchTest, DoubledSpinsShowHalfAndTheRestComesAfterTheLast) {
  ASSERT_TRUE(enter("lanternPatch"));
  bonus(R"("numwheel":1,"jackpot":1,"freewheel":[6,80,1600,0,4100,15,300])");
  ASSERT_TRUE(pressUntil("bonusWheelGameLayer"));
  constexpr char kBar[] = "bonusWheelGameLayer/bonusWheelLayer/winAniBar", kTotal[] = "bonusWheelGameLayer/txtCoin";
  for (const auto& [segment, total] : {std::pair{2, "800"}, {0, "2,850"}, {1, "3,000"}}) {
    ASSERT_TRUE(h.until([&] { return visible(kBar); }, 1000));
    const float turned = part("bonusWheelGameLayer/bonusWheelLayer/bonusWheel")->rotation();
    EXPECT_NEAR(std::remainder(turned + 18.0f * segment, 360.0f), part(kBar)->rotation(), 0.01);
    pressStop();
    EXPECT_EQ(text(kTotal), total);
    if (segment == 0) {
      ASSERT_TRUE(h.until([&] { return visible("jackpot"); }, 200));
      EXPECT_EQ(text("jackpot/coinText"), "$ 2,050");
      pressStop();
    }
    ASSERT_TRUE(h.until([&] { return !visible(kBar); }, 200));
  }
  EXPECT_EQ(room.win, 0u);
  ASSERT_TRUE(reach(Step::Count));
  EXPECT_EQ(text(kTotal), "6,000");
  ASSERT_TRUE(hurry());
  EXPECT_EQ(coins(), balance);
}

TEST_F(LanternPatchTest, TheReelsDoNotFlashUpBetweenTheBoardsOfTheBonus) {
  ASSERT_TRUE(enter("lanternPatch"));
  bonus(R"("numwheel":1,"freewheel":[4,300,6000])");
  constexpr const char* kBoards[] = {"pickBonusGameLayer", "bonusWheelStartLayer", "bonusWheelGameLayer"};
  for (const int next : {1, 2}) {
    ASSERT_TRUE(pressUntil(kBoards[next]));
    EXPECT_TRUE(visible(kBoards[next - 1])) << "under the one that comes in";
    seconds(1);
    EXPECT_FALSE(visible(kBoards[next - 1]));
  }
}

TEST_F(LanternPatchTest, AFaultyBonusEndsAndCostsNoCoin) {
  ASSERT_TRUE(enter("lanternPatch"));
  for (const char* members :
       {R"("numwheel":1)", R"("numwheel":0,"freewheel":[4,300,6000])", R"("numwheel":1,"freewheel":[])",
        R"("numwheel":1,"freewheel":[2,50,500,50])", R"("numwheel":1,"freewheel":[5,50,500])",
        R"("numwheel":1,"freewheel":[4,77,"x"])", R"("numwheel":1,"freewheel":[4,0,6000])"}) {
    SCOPED_TRACE(members);
    bonus(members);
    ASSERT_TRUE(hurry());
    EXPECT_FALSE(visible("bonusWheelGameLayer"));
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(LanternPatchTest, TwoLanternsDecideTheLengthsEvenBesideTwoScatters) {
  const std::vector<int> plain = {23, 39, 55, 71, 87};
  ASSERT_TRUE(enter("lanternPatch"));
  const auto lengths = [&] {
    EXPECT_TRUE(reach(Step::Reels));
    const std::vector<int> sizes = machine->plan().reelSpinSizes;
    EXPECT_TRUE(finish());
    return sizes;
  };
  answer({.cells = {{0, kScatter}, {4, kScatter}, {2, kBonus}, {3, kBonus}}});
  EXPECT_EQ(lengths(), plain);
  answer({.cells = {{0, kScatter}, {2, kScatter}}});
  EXPECT_EQ(lengths(), (std::vector{23, 39, 55, 71, 157}));
  answer({.cells = {{0, kScatter}, {2, kScatter}, {6, kBonus}, {7, kBonus}}});
  EXPECT_EQ(lengths(), (std::vector{23, 39, 55, 94, 116}));
}

}  // namespace
