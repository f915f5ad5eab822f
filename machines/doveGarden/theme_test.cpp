// What only Dove Garden does: the order of its flocks, their badges, and its quiet music.
#include "machines/doveGarden/theme.h"

#include "base/sound_manager.h"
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
  ASSERT_TRUE(reach(Step::Result));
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

TEST_F(DoveGarden, TheMainMusicIsQuietWheneverItComesBackAndNoOtherIs) {
  SoundManager& sounds = *SoundManager::getInstance();
  const auto volumeOf = [&](const char* music) {  // -1: it does not play
    return sounds.isPlayingEffect(music) ? sounds.getEffectVolume(music) : -1;
  };
  scene()->removeAllChildren();  // a machine that leaves takes the sounds with it, and the test's room brings none
  ASSERT_TRUE(sounds.load(7, "Dove Garden", "doveGarden"));
  ASSERT_TRUE(enter("doveGarden"));
  seconds(1);
  EXPECT_FLOAT_EQ(volumeOf("main_bgm"), 0.3f) << "on entering";

  answer({.pays = {{0, 900, {5, 6, 7}}}});
  ASSERT_TRUE(h.until([&] { return volumeOf("bigwin") > 0; }, 30 * 60));
  EXPECT_EQ(volumeOf("main_bgm"), -1);
  ASSERT_TRUE(finish());
  EXPECT_FLOAT_EQ(volumeOf("main_bgm"), 0.3f) << "after a big win";

  answer({.scatters = {0, 2, 4}, .freeSpins = 1});
  answer({.pays = {{0, 40, {5, 6, 7}}}, .freeSpins = 1, .freeIndex = 1});
  ASSERT_TRUE(h.until([&] { return volumeOf("freespin") > 0; }, 30 * 60));
  EXPECT_EQ(volumeOf("main_bgm"), -1);
  ASSERT_TRUE(h.until([&] { return !model().hasMoreSpinData(); }, 60 * 60));
  EXPECT_FLOAT_EQ(volumeOf("main_bgm"), 0.3f) << "after free spins";

  scene()->removeAllChildren();
  ASSERT_TRUE(sounds.load(0, "Main Lobby", "lobby"));
  sounds.playBGM("lobby", true);
  EXPECT_FLOAT_EQ(volumeOf("lobby"), 1);
  sounds.clear();
}

}  // namespace
