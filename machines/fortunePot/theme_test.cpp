// Fortune Pot: the pot's level, one coin a reel, and a jackpot that stays hidden until it has been picked.
#include <set>

#include "tests/machines/machine_test.h"

namespace {

class FortunePot : public ThemeTest {
 protected:
  static constexpr int kWild = 2048;

  int coinsInPot() const {
    int count = 0;
    for (const auto& coin : part("pot/step")->children()) count += coin->opacity() == 255;
    return count;
  }
  int coinsShowing(int tier) const {
    int count = 0;
    for (int n = 0; n < 12; ++n) count += part(numbered("bonusLayer/pick_%d", n))->tag() == tier;
    return count;
  }
};

TEST_F(FortunePot, ThePotShowsTheGaugeOnceACoinHasLanded) {
  ASSERT_TRUE(enter("fortunePot"));
  const std::pair<const char*, int> cases[] = {{R"("7333")", 10}, {R"("7334")", 11},       {R"("0")", 11},
                                               {"20000", 11},     {R"("2147483647")", 30}, {R"("1")", 1}};
  for (const auto& [gauge, level] : cases) {
    answer({.cells = {{7, kWild}}, .more = std::string(R"("gauge":)") + gauge});
    ASSERT_TRUE(finish());
    seconds(2);
    EXPECT_EQ(coinsInPot(), level) << gauge;
  }
}

TEST_F(FortunePot, EachReelSendsOneCoinHoweverOftenItsWildsMove) {
  ASSERT_TRUE(enter("fortunePot"));
  answer({.cells = {{1, kWild}, {6, kWild}, {11, kWild}, {8, kWild}}, .pays = {{0, 60, {5, 6, 7, 8}}}});
  std::set<engine::Node*> flown;
  std::vector<engine::RefPtr<engine::Node>> kept;
  for (int frame = 0; frame < 600; ++frame) {
    h.frames(1);
    for (const auto& coin : part("frontLayer")->children())
      if (flown.insert(coin.get()).second) kept.push_back(coin);
  }
  EXPECT_EQ(flown.size(), 2u);
}

TEST_F(FortunePot, ThePrizeWaitsForThePickGameWhichEndsByItself) {
  const struct { int bucks, jackpot, tier; } cases[] = {{3, 0, 6}, {2, 0, 7}, {1, 0, 8}, {3, 1, 9}};
  ASSERT_TRUE(enter("fortunePot"));
  for (const auto& [bucks, jackpot, tier] : cases) {
    const uint64_t before = balance - kBet;
    answer({.cells = {{7, kWild}},
            .pays = {{0, 40, {5, 6, 7}}, {PayData::Bonus, 900, {7}, numbered(R"("bucks":%d)", bucks)}},
            .more = numbered(R"("jackpot":%d)", jackpot)});
    ASSERT_TRUE(h.until([&] { return visible("bonusLayer"); }, 900));
    EXPECT_EQ(room.win, 40u);
    EXPECT_EQ(coins(), before);
    seconds(1);
    pressStop();
    seconds(0.1f);
    EXPECT_EQ(coinsShowing(0), 11);
    seconds(59.1f);
    EXPECT_LT(coinsShowing(tier), 3) << "one after the other";
    EXPECT_TRUE(h.until([&] { return coinsShowing(tier) == 3; }, 5 * 60));
    ASSERT_TRUE(h.until([&] { return visible("jackpot"); }, 1800));
    EXPECT_EQ(text("jackpot/coinText"), "$ 900");
    EXPECT_EQ(room.win, 940u);
    EXPECT_EQ(coinsShowing(0), 12);
    ASSERT_TRUE(hurry());
    EXPECT_EQ(coins(), balance);
  }
}

TEST_F(FortunePot, ACoinThatIsPickedBeforeItHasAppearedStaysOpen) {
  ASSERT_TRUE(enter("fortunePot"));
  answer({.pays = {{PayData::Bonus, 900, {7}, R"("bucks":1)"}}});
  ASSERT_TRUE(h.until([&] { return visible("bonusLayer"); }, 900));
  for (int picks = 0; picks < 2; ++picks) {
    pressStop();
    h.frames(2);
  }
  seconds(1);
  EXPECT_EQ(coinsShowing(0), 10);
  for (int n = 0; n < 12; ++n) {
    const engine::Node* coin = part(numbered("bonusLayer/pick_%d", n));
    EXPECT_EQ(std::ranges::count(coin->children(), "lwf_movie", [](const auto& child) { return child->name(); }), 1);
  }
}

TEST_F(FortunePot, AnUnknownTierIsPaidWithoutAGame) {
  ASSERT_TRUE(enter("fortunePot"));
  answer({.pays = {{PayData::Bonus, 90, {7}, R"("bucks":5)"}}});
  ASSERT_TRUE(h.until([&] { return std::ranges::count(states, Step::Pause) > 0; }, 1200));
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), balance);
}

}  // namespace
