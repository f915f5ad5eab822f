// What only Comic City does.
#include "machines/comicCity/theme.h"

#include "tests/machines/machine_test.h"

namespace {

class ComicCity : public ThemeTest {
 protected:
  std::string bubble() const {  // all that it shows
    std::string says;
    for (const char* label : {"normal_info", "payline_info", "freespin_info", "freeSpinDisplay/countText"})
      if (visible(label)) says += (says.empty() ? "" : " ") + text(label);
    return says;
  }
  size_t pictures(int cell) const { return part(numbered("effectFreespinWild/effect_%d", cell))->children().size(); }
};

TEST_F(ComicCity, AmountsAreShort) {
  const std::pair<uint64_t, const char*> cases[] = {{0, "0"},       {999, "999"},      {1000, "1K"},
                                                    {1500, "1.5K"}, {1999999, "2.0M"}, {UINT64_MAX, "18446744.1T"}};
  for (const auto& [coins, shown] : cases) EXPECT_EQ(RezoDivovaz::convertCoin(coins), shown);
}

TEST_F(ComicCity, TheBubbleFollowsTheSpin) {
  ASSERT_TRUE(enter("comicCity"));
  answer();
  ASSERT_TRUE(finish());
  EXPECT_EQ(bubble(), "GAME OVER !");
  answer({.pays = {{0, 2500, {5, 6, 7}}, {PayData::Bonus, 10, {0}}}});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(bubble(), "GOOD LUCK !");
  ASSERT_TRUE(reach(Step::Pays));
  seconds(1.8f);
  EXPECT_EQ(bubble(), "GOOD LUCK !") << "a pay on no line comes first";
  ASSERT_TRUE(h.until([&] { return visible("payline_info"); }, 180));
  EXPECT_EQ(bubble(), "LINE 1 PAYS 2.5K");
  EXPECT_EQ(text("payline_backlight"), "LINE 1 PAYS 2.5K");
}

TEST_F(ComicCity, WildsStandOverTheTurningReelsOfAFreeSpin) {
  ASSERT_TRUE(enter("comicCity"));
  answer({.scatters = {0, 1, 2}, .freeSpins = 2});
  ASSERT_TRUE(finish());
  EXPECT_EQ(machine->sound.musicName(), "freespin");
  answer({.cells = {{3, 4096}, {13, 8192}, {7, 1024}}, .freeSpins = 2, .freeIndex = 1});
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(bubble(), "FREE SPINS LEFT 1");
  EXPECT_EQ(pictures(3), 2u);
  EXPECT_EQ(pictures(7), 0u) << "the plain wild has no burst";
  seconds(1.2f);
  EXPECT_EQ(pictures(13), 1u);
  ASSERT_TRUE(finish());
  EXPECT_EQ(pictures(3) + pictures(13), 0u);
  answer({.freeSpins = 2, .freeIndex = 2});
  ASSERT_TRUE(hurry());
  EXPECT_EQ(machine->sound.musicName(), "");
  EXPECT_FALSE(visible("freespin_info"));
}

TEST_F(ComicCity, OnlySymbolsThatCanStillWinLandMoving) {
  const struct {
    std::map<int, int> cells;
    int cell;
    bool moves;
  } cases[] = {{{{6, 512}}, 6, false}, {{{0, 512}, {6, 512}}, 6, true}, {{{7, 256}}, 7, true},
               {{{8, 256}}, 8, false}, {{{0, 256}, {8, 256}}, 8, true}, {{{0, 256}, {9, 256}}, 9, false}};
  for (const auto& c : cases) {
    ASSERT_TRUE(enter("comicCity"));
    answer({.cells = c.cells});
    ASSERT_TRUE(reach(Step::Reels));
    ReelView* reel = machine->getReelView(c.cell % 5);
    ASSERT_TRUE(h.until([&] { return reel->isComplete(); }, 600));
    EXPECT_EQ(reel->getSymbolSprite(c.cell / 5)->runningActions() > 0, c.moves) << c.cell;
  }
}

}  // namespace
