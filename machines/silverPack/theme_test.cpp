// What only Silver Pack does: which reels grow, where the bonus reel stops, and how many moons become wilds.
#include "machines/silverPack/theme.h"

#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/reels/reel_view.h"
#include "tests/machines/machine_test.h"

namespace {

class SilverPack : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("silverPack")); }

  size_t drawnOn(int reel) { return part(numbered("reel_ani_%d", reel))->children().size(); }

  // The figure in the middle of the bonus reel's window, once it has stopped there.
  std::string bonusReelStop() {
    engine::Node* won = nullptr;
    const auto lit = [&] {
      for (const auto& cell : part("bonusReelLayer/reel/strip")->children())
        if (cell->child("reelEffect")->visible()) won = cell.get();
      return won != nullptr;
    };
    if (!h.until(lit, 30 * 60)) return "never";
    EXPECT_NEAR(won->position().y + won->parent()->position().y, 233.12f, 0.01f);
    return won->child<engine::Label>("bonusText")->text();
  }

  static std::string moons(const std::set<int>& cells, long long count) {
    std::string list;
    for (int cell = 0; cell < 15; ++cell) list += cells.contains(cell) ? "512," : "0,";
    return "\"freewheel\":[" + list + std::to_string(count) + "]";
  }
};

TEST_F(SilverPack, OnlyWildsOnReelsThatALineCrossesGrow) {
  answer({.cells = {{1, 1024}, {14, 1024}}, .pays = {{0, 40, {5, 6, 7}}, {PayData::Scatters, 10, {9}}}});
  ASSERT_TRUE(finish());
  for (int reel = 0; reel < 5; ++reel) EXPECT_EQ(drawnOn(reel) > 0, reel == 1) << reel;

  answer({});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(drawnOn(1), 0u);
  const auto pictures = machine->getReelView(1)->children().front()->children();
  EXPECT_EQ(
      std::ranges::count_if(pictures, [](const auto& p) { return p->template userObject<SymbolData>()->id == 4096; }),
      1);
  ASSERT_TRUE(finish());
}

TEST_F(SilverPack, PayingWolvesCryBesideAGrownOneOnABigWin) {
  const struct {
    int second;  // symbol above the line on the second reel
    uint64_t win;
    bool cry;
  } cases[] = {{1024, 900, true}, {1024, 40, false}, {4, 900, false}};
  for (const auto& c : cases) {
    answer({.cells = {{1, c.second}, {5, 128}}, .pays = {{0, c.win, {5, 6, 7}}}});
    ASSERT_TRUE(reach(Step::Result));
    seconds(1);
    EXPECT_EQ(drawnOn(0), c.cry ? 1u : 0u) << c.second << " " << c.win;
    ASSERT_TRUE(hurry());
    EXPECT_EQ(drawnOn(0), 0u);
  }
}

TEST_F(SilverPack, ThePrizeIsCountedOnlyAfterItsReelHasStoppedOnIt) {
  for (const uint64_t bets : {5, 50, 13}) {  // the reel has no 13
    answer({.pays = {{PayData::Bonus, bets * 30, {1, 2, 3}}, {0, 40, {5, 6, 7}}}});
    ASSERT_TRUE(reach(Step::Notice));
    EXPECT_EQ(coins(), balance - bets * 30);
    EXPECT_EQ(bonusReelStop(), std::to_string(bets * SlotModel::getInstance()->getPayLines()));
    ASSERT_TRUE(h.until([&] { return machine->spin().getState() == Step::Count; }, 10 * 60));
    EXPECT_EQ(machine->getCurrentTotalWinCoin(), bets * 30);
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(SilverPack, TheFinalSpinGetsAWildForEachLitMoonIfItsListIsSound) {
  const struct {
    long long lit, told;
    size_t wilds;
  } cases[] = {{4, 4, 4}, {2, 4, 2}, {4, 3, 0}, {1000000000, 4, 1}};
  for (const auto& c : cases) {
    answer({.pays = {{PayData::Scatters, 0, {1, 2, 3}}}, .freeSpins = 2});
    EXPECT_EQ(bonusReelStop(), "2");
    answer({.freeSpins = 2, .freeIndex = 1, .more = moons({}, c.lit)});
    answer({.freeSpins = 2, .freeIndex = 2, .more = moons({2, 7, 9, 14}, c.told)});
    ASSERT_TRUE(h.until([&] { return silver_pack::isFinalSpin(machine->spin()); }, 60 * 60));
    h.frames(5);
    pressStop();  // is refused
    ASSERT_TRUE(h.until([&] { return machine->spin().getState() > Step::Reels; }, 60 * 60));
    EXPECT_EQ(drawnOn(2) + drawnOn(4), c.wilds) << c.lit << " " << c.told;
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
  }
}

}  // namespace
