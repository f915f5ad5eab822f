// What only Northern Sails does: which stacks become a big warrior, and when compasses stick.
#include "machines/northernSails/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kWarrior = 512, kScatter = 2048;

class NorthernSails : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("northernSails")); }

  static std::string marks(const std::set<int>& cells) {
    std::string list;
    for (int cell = 0; cell < 20; ++cell) list += std::string(cell ? "," : "") + (cells.contains(cell) ? "2048" : "0");
    return R"("freewheel":[)" + list + "]";
  }
  size_t stuck(const std::string& place) { return part("effectLayer/" + place)->children().size(); }
};

TEST_F(NorthernSails, AStackOnAPaidReelBecomesOneWarrior) {
  const struct {
    std::vector<int> rows;
    int paidRow, height;
    float y;
  } cases[] = {{{1, 2}, 1, 2, 0},      {{0, 1, 2, 3}, 3, 4, 0}, {{1, 2, 3}, 2, 3, -63},
               {{0, 1, 3}, 3, 2, 126}, {{0, 1}, 3, 0, 0},       {{0, 2}, 0, 0, 0}};
  for (const auto& c : cases) {
    std::map<int, int> cells;
    for (const int row : c.rows) cells[row * 5 + 2] = kWarrior;
    answer({.cells = cells, .pays = {{0, 20, {c.paidRow * 5 + 2}}}});
    ASSERT_TRUE(reach(Step::Pays));
    const engine::Node* warrior = part("effectLayer/reel2/center")->child(2);
    EXPECT_EQ(warrior ? warrior->name() : "WarriorWinStack0", numbered("WarriorWinStack%d", c.height));
    EXPECT_EQ(warrior ? warrior->position().y : 0, c.y);
    ASSERT_TRUE(finish());
  }
}

TEST_F(NorthernSails, CompassesStickOnceAsTheNextSpinStartsAndGoWithTheSummary) {
  answer({.cells = {{2, kScatter}, {17, kScatter}}, .freeSpins = 2, .more = marks({2, 17})});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(machine->plan().reelSpinSizes, (std::vector{23, 32, 41, 80, 119}));
  ASSERT_TRUE(hurry());
  EXPECT_EQ(stuck("free2/row0"), 0u);

  answer({.cells = {{9, kScatter}}, .freeSpins = 2, .freeIndex = 1, .more = marks({2, 9, 17})});
  ASSERT_TRUE(finish());
  EXPECT_EQ(stuck("free2/row3"), 1u);
  EXPECT_EQ(stuck("free4/row1"), 0u);

  answer({.freeSpins = 2, .freeIndex = 2, .more = marks({2, 9, 17})});
  ASSERT_TRUE(reach(Step::Result));
  EXPECT_EQ(stuck("free2/row0"), 1u);
  EXPECT_EQ(stuck("free4/row1"), 1u);
  EXPECT_EQ(part("effectLayer/free4")->position().y, -33.5f);
  ASSERT_TRUE(hurry());
  seconds(2.1f);
  EXPECT_EQ(stuck("free2/row0") + stuck("free4/row1"), 0u);
  EXPECT_EQ(part("effectLayer/reel0/row0")->opacity(), 255);
}

}  // namespace
