// What only Classic Sevens does: coloured line numbers, and a tease on the fourth reel.
#include "machines/classicSevens/theme.h"

#include "slot/core/pays/pay_line_node.h"
#include "tests/machines/machine_test.h"

namespace {

class ClassicSevens : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("classicSevens")); }

  engine::Color colorOf(int number) { return part(numbered("paynumberLayer/paynum_%d", number))->color(); }
  std::vector<int> coloured() {
    std::vector<int> numbers;
    for (int number = 1; number <= 20; ++number)
      if (colorOf(number) != engine::Color{}) numbers.push_back(number);
    return numbers;
  }
};

TEST_F(ClassicSevens, OnlyTheNumberOfTheLineOnShowHasItsColour) {
  answer({.pays = {{PayData::Scatters, 30, {1, 2, 3}}, {2, 20, {10, 11, 12}}, {0, 10, {5, 6, 7}}}});
  ASSERT_TRUE(reach(Step::Pays));
  seconds(1);
  for (const std::vector<int>& numbers : std::vector<std::vector<int>>{{}, {3}, {1}, {}}) {
    EXPECT_EQ(coloured(), numbers);
    for (const int n : numbers) EXPECT_EQ(colorOf(n), machine->payLineNode()->getPayLineColor(n - 1));
    seconds(2);
  }
  ASSERT_FALSE(coloured().empty());
  answer({});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_TRUE(coloured().empty());
}

TEST_F(ClassicSevens, TheLastReelStaysBehindTheTeasedOne) {
  constexpr int kScatter = 2048, kStep = 12;
  for (const bool teased : {false, true}) {
    answer({.cells = {{6, kScatter}, {7, teased ? kScatter : 1}}});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(machine->plan().size(3), 3 * kStep + 19 + (teased ? 20 : 0));
    EXPECT_EQ(machine->plan().size(4), 4 * kStep + 19 + (teased ? 22 : 0));
    ASSERT_TRUE(hurry());
  }
}

TEST_F(ClassicSevens, TheWordOfABigWinComesFromItsStage) {
  answer({.pays = {{0, 600, {5, 6, 7}}}});
  ASSERT_TRUE(h.until([&] { return visible("bigWin"); }, 60 * 60));
  seconds(0.5f);
  EXPECT_LT(part("bigWin/bigwin_title")->scale().x, 0.1f) << "a second one beside it";
  seconds(1);
  EXPECT_EQ(part("bigWin/bigwin_title")->scale().x, 1);
}

}  // namespace
