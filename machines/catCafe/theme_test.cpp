// What only Cat Café does: its tease, the sentence that scatters spell, and the pick of a cat.
#include "machines/catCafe/theme.h"

#include "base/sound_manager.h"
#include "slot/core/pays/win_stage.h"
#include "tests/machines/machine_test.h"

namespace {

constexpr int kBell = 1024;

class CatCafe : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("catCafe")); }

  // The pay reel has come to rest on that symbol's picture.
  bool overlays(int cell, int id) {
    const auto* sprite = dynamic_cast<engine::Sprite*>(part(numbered("reel%d_ani", cell % 5))->child(cell / 5));
    const engine::SpriteFrame* picture = engine::frames().get(model().getSymbolName(id));
    return h.until([&] { return picture && sprite->visible() && sprite->frame() == picture; }, 70);
  }
  void winSeries(const std::string& wheel) {
    answer({.scatters = {0, 1, 2},
            .pays = {{PayData::Scatters, 90, {10, 11, 12}}},
            .freeSpins = 2,
            .more = R"("freewheel":)" + wheel});
    ASSERT_TRUE(reach(Step::Notice));
  }
};

TEST_F(CatCafe, ReelsAfterTheThirdBellRollLonger) {
  const std::pair<std::vector<int>, std::vector<int>> cases[] = {{{0, 1}, {0, 0, 0, 0, 0}},
                                                                 {{0, 1, 2}, {0, 0, 0, 32, 66}},
                                                                 {{0, 1, 3}, {0, 0, 0, 0, 44}},
                                                                 {{0, 5, 1}, {0, 0, 0, 0, 0}},
                                                                 {{3, 4, 9}, {0, 0, 0, 0, 0}}};
  for (const auto& [bells, more] : cases) {
    TestAnswer a;
    for (const int cell : bells) a.cells[cell] = kBell;
    answer(a);
    ASSERT_TRUE(reach(Step::Reels));
    for (int reel = 0; reel < 5; ++reel) {
      EXPECT_EQ(machine->plan().size(reel), 21 + 13 * reel + more[reel]);
      EXPECT_EQ(machine->plan().teased(reel), more[reel] > 0);
    }
    ASSERT_TRUE(finish());
  }
}

TEST_F(CatCafe, BellsSpellTheirMultipliersReelByReel) {
  answer({.cells = {{5, kBell}, {15, kBell}, {2, kBell}, {8, kBell}},
          .pays = {{PayData::Scatters, 120, {2, 5, 8, 15}, R"("ori":10)"}},
          .more = R"("freewheel":[0,5,7])"});
  ASSERT_TRUE(reach(Step::Bonus));
  EXPECT_EQ(text("win_multiplier/multiText"), "X12");
  EXPECT_EQ(machine->winCount.figure()->text(), "10");
  seconds(1);
  EXPECT_EQ(machine->winCount.figure()->text(), "120");
  for (const auto& [cell, id] : {std::pair{5, 1036}, {15, 1039}, {2, 1034}, {8, kBell}})
    EXPECT_TRUE(overlays(cell, id)) << cell;
  EXPECT_FALSE(visible("reel3_sticker/sticker_1")) << "no free spins were won";
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), balance);
}

TEST_F(CatCafe, TheWordOfABigWinWaitsUntilTheBellsHaveSaidWhatTheyMultiplyBy) {
  answer({.cells = {{5, kBell}, {15, kBell}, {2, kBell}},
          .pays = {{PayData::Scatters, 900, {2, 5, 15}, R"("ori":90)"}},
          .more = R"("freewheel":[0,10])"});
  ASSERT_TRUE(reach(Step::Bonus));
  seconds(1);
  EXPECT_TRUE(visible("win_multiplier"));
  EXPECT_FALSE(machine->winCount.stage().up());
  ASSERT_TRUE(reach(Step::Count));
  EXPECT_TRUE(machine->winCount.stage().up());
}

// The popup is tiny at first, and its own word comes last.
TEST_F(CatCafe, TheWordOfABigWinStandsWhileItsPopupGrows) {
  answer({.pays = {{0, 900, {5, 6, 7}}}});
  ASSERT_TRUE(h.until([&] { return visible("bigWin"); }, 60 * 60));
  seconds(0.45f);
  const auto& parts = machine->getSlotLayer()->children();
  const auto words = std::ranges::find_if(parts, [](const auto& node) { return node->child("word_bigwin"); });
  ASSERT_TRUE(words != parts.end());
  EXPECT_NEAR((*words)->scale().x, 1, 0.01f);
}

TEST_F(CatCafe, ThePickedCatShowsTheServersMultiplier) {
  winSeries("[3,3]");
  EXPECT_TRUE(visible("reel2_sticker/sticker_2"));
  seconds(2);
  pressStop();
  seconds(2);
  h.tap(part("freeSpinNotice/Panel_cat2/pick_btn"));
  h.tap(part("freeSpinNotice/Panel_cat3/pick_btn"));
  seconds(1);
  for (const char* value : {"1/pick_lose_2x", "2/pick_win_3x", "3/pick_lose_4x", "4/pick_lose_5x"})
    EXPECT_TRUE(visible(std::string("freeSpinNotice/Panel_cat") + value)) << value;
  EXPECT_FALSE(visible("freeSpinNotice/Panel_cat3/pick_win_3x"));
  ASSERT_TRUE(reach(Step::Pause));
  EXPECT_TRUE(overlays(4, 2002));
  EXPECT_EQ(shown(4), 4096);
}

TEST_F(CatCafe, ASeriesStartsWithoutATouchAndWithoutAUsableMultiplier) {
  winSeries("[9]");
  seconds(61);
  EXPECT_EQ(machine->spin().getState(), Step::Notice);
  ASSERT_TRUE(finish());
  EXPECT_FALSE(visible("freeSpinNotice"));
  EXPECT_TRUE(visible("free_bg"));
  EXPECT_EQ(shown(0), 512);
}

TEST_F(CatCafe, ABigWinThatAlsoWinsFreeSpinsLeavesThemTheirMusic) {
  SoundManager& sounds = *SoundManager::getInstance();
  scene()->removeAllChildren();  // a machine that leaves takes the sounds with it
  ASSERT_TRUE(sounds.load(55, "Cat Café", "catCafe"));
  ASSERT_TRUE(enter("catCafe"));
  answer({.scatters = {0, 1, 2},
          .pays = {{PayData::Scatters, 900, {10, 11, 12}}},
          .freeSpins = 2,
          .more = R"("freewheel":[3,3])"});
  ASSERT_TRUE(reach(Step::Notice));
  seconds(1);
  EXPECT_TRUE(sounds.isPlayingEffect("freespin_bgm"));
  EXPECT_FALSE(sounds.isPlayingEffect("slot_bgm"));
  sounds.clear();
}

}  // namespace
