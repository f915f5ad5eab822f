// What only Dove Garden does: the order of its flocks, and their badges.
#include "machines/doveGarden/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class DoveGarden : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("doveGarden")); }

  std::vector<int> cellsShowing(const char* mark) const {
    std::vector<int> cells;
    for (int cell = 0; cell < 15; ++cell)
      if (const engine::Node* node = machine->symbolNode(cell)->child(mark); node && node->visible())
        cells.push_back(cell);
    return cells;
  }
};

TEST_F(DoveGarden, FlocksComeByRisingSymbolAndARepeatedSymbolBringsBadges) {
  answer({.cells = {{0, 8}, {10, 8}, {4, 2}}, .more = R"("freewheel":[61441,2,0,5,61441,2,10,11,61441,2,4,9])"});
  ASSERT_TRUE(reach(15));
  seconds(0.3f);
  EXPECT_EQ(cellsShowing("wildLabel"), (std::vector{4, 9}));
  seconds(0.75f);
  EXPECT_EQ(cellsShowing("wildLabel"), (std::vector{0, 4, 5, 9}));
  EXPECT_TRUE(cellsShowing("wildBadge").empty());
  seconds(0.75f);
  EXPECT_EQ(cellsShowing("wildBadge"), std::vector{11});
  seconds(2);
  EXPECT_TRUE(cellsShowing("dove").empty());
  EXPECT_EQ(cellsShowing("wildLabel").size(), 6u);
  answer();
  ASSERT_TRUE(finish());
  EXPECT_TRUE(cellsShowing("wildLabel").empty());
}

TEST_F(DoveGarden, BrokenFlocksArePassedOver) {
  const std::pair<const char*, std::vector<int>> lists[] = {
      {"[]", {}},           {"[61441]", {}},          {"[61441,9,0]", {}},         {R"([61441,1,"x"])", {}},
      {"[61441,1,99]", {}}, {"[61441,1,7,3,4]", {7}}, {"[61441,3,7,-1,2]", {2, 7}}};
  for (const auto& [list, wild] : lists) {
    answer({.more = std::string(R"("freewheel":)") + list});
    ASSERT_TRUE(finish()) << list;
    EXPECT_EQ(cellsShowing("wildLabel"), wild) << list;
  }
}

}  // namespace
