// What only Berry Blast does: how long teased reels roll, when raspberries turn wild, and the multipliers' badges.
#include "machines/berryBlast/theme.h"

#include "tests/machines/machine_test.h"

namespace {

constexpr int kWild = 512, kScatter = 1024;

class BerryBlast : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("berryBlast")); }

  size_t badges(int cell) {
    const engine::Node* holder = part(numbered("effectLayer/cell%d", cell));
    return holder ? holder->children().size() : 0;
  }
};

TEST_F(BerryBlast, WildsTeaseAsScattersDo) {
  const std::pair<std::map<int, int>, std::vector<int>> cases[] = {
      {{{0, kScatter}}, {17, 26, 35, 44, 53}},
      {{{0, kScatter}, {10, kScatter}}, {17, 43, 69, 95, 104}},
      {{{0, kScatter}, {1, kWild}}, {17, 26, 52, 78, 87}},
      {{{1, kWild}, {2, kWild}}, {17, 26, 35, 61, 70}},
      {{{0, kScatter}, {3, kScatter}}, {17, 26, 35, 44, 53}}};
  for (const auto& [cells, sizes] : cases) {
    answer({.cells = cells});
    ASSERT_TRUE(reach(Step::Reels));
    EXPECT_EQ(machine->plan().reelSpinSizes, sizes);
    ASSERT_TRUE(finish());
  }
}

TEST_F(BerryBlast, ScattersTurnWildOnlyInFreeSpinsASecondAfterTheStop) {
  answer({.scatters = {0, 1, 2}, .freeSpins = 2});
  ASSERT_TRUE(reach(Step::Notice));
  EXPECT_EQ(shown(5), kScatter);
  seconds(2);
  pressStop();
  seconds(2);
  EXPECT_TRUE(visible("freeSpinNotice")) << "stop does not close it before it has come";
  pressStop();
  EXPECT_EQ(machine->sound.musicName(), "freespin");
  ASSERT_TRUE(finish());

  answer({.scatters = {3}, .freeSpins = 2, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Result));
  seconds(0.9f);
  EXPECT_EQ(shown(8), kScatter);
  seconds(1);
  EXPECT_EQ(shown(8), kWild);
  EXPECT_EQ(machine->spin().symbolAt(8), kWild);
  EXPECT_EQ(machine->spin().getState(), Step::Result);
  seconds(0.2f);
  EXPECT_NE(machine->spin().getState(), Step::Result);
}

TEST_F(BerryBlast, BadgesLieOnAMultipliedPayUntilTheNextIsShown) {
  answer({.cells = {{7, kWild}, {1, kWild}},
          .pays = {{0, 100, {5, 6, 7}, R"("multiply":10)"}, {1, 30, {0, 1, 2}, R"("multiply":3)"}}});
  ASSERT_TRUE(reach(Step::Pays));
  ASSERT_TRUE(h.until([&] { return badges(5) > 0; }, 120));
  seconds(1.9f);
  EXPECT_EQ(badges(7), 1u);
  EXPECT_EQ(badges(8), 0u);
  seconds(0.2f);
  EXPECT_EQ(badges(7) + badges(1), 0u) << "only 2 and 10 have a badge";
}

// The word of the stage glides in front of the popup, until the popup's own takes its place.
TEST_F(BerryBlast, TheWordOfABigWinIsSeenOnceWhileItsPopupOpens) {
  answer({.pays = {{0, 400, {5, 6, 7}}}});
  ASSERT_TRUE(h.until([&] { return scene()->child("bigWin"); }, 60 * 60));
  const auto seen = [](const engine::Node* word) {
    for (; word; word = word->parent())
      if (!word->visible() || word->opacity() == 0) return false;
    return true;
  };
  for (int frame = 0; frame < 60; ++frame, h.frames(1)) {
    std::vector<engine::Rect> words;
    for (const auto& node : scene()->children())
      if (const engine::Node* word = node->child("word_bigwin"); word && seen(word)) words.push_back(word->worldBox());
    const auto& own = scene()->find("bigWin/spine")->children();
    ASSERT_FALSE(own.empty());
    if (seen(own.front().get())) words.push_back(own.front()->worldBox());
    ASSERT_FALSE(words.empty()) << frame;
    EXPECT_NEAR(words.front().x, words.back().x, 3) << frame;
    EXPECT_NEAR(words.front().y, words.back().y, 3) << frame;
  }
}

}  // namespace
