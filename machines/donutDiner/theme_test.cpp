// What only Donut Diner does: how coins draw out the reels, the order and skipping of their collection, the event skin.
#include "machines/donutDiner/theme.h"

#include "slot/core/room/slot_scene.h"
#include "tests/machines/machine_test.h"

namespace {

class DonutDiner : public ThemeTest {
 protected:
  void SetUp() override { ASSERT_TRUE(enter("donutDiner")); }

  // Coins by cell, with their values.
  void answerCoins(const std::map<int, long long>& values, bool win = true) {
    TestAnswer a{.more = std::string(R"("numwheel":)") + (win ? "1" : "0") + R"(,"freewheel":[)"};
    for (int cell = 0; cell < 15; ++cell) {
      if (values.contains(cell)) a.cells[cell] = DazAreReraCoinCollection::kCoin;
      a.more += std::to_string(values.contains(cell) ? values.at(cell) : 0) + (cell < 14 ? "," : "]");
    }
    answer(a);
  }
  bool panelComes() {
    return reach(Step::Result) && h.until([&] { return visible("coin_value"); }, 300);
  }
};

TEST_F(DonutDiner, CoinsDrawOutTheLaterReels) {
  const struct {
    std::map<int, long long> coins;
    bool win;
    std::vector<int> beyondStagger;
  } cases[] = {{{{0, 0}, {2, 0}}, false, {21, 21, 21, 21, 21}},
               {{{0, 0}, {6, 0}}, false, {21, 21, 33, 33, 33}},
               {{{0, 10}, {6, 10}, {2, 10}}, true, {21, 21, 33, 48, 53}},
               {{{0, 10}, {6, 10}, {2, 10}, {13, 10}}, true, {21, 21, 33, 48, 69}}};
  for (const auto& c : cases) {
    answerCoins(c.coins, c.win);
    ASSERT_TRUE(reach(Step::Reels));
    for (int reel = 0; reel < 5; ++reel) EXPECT_EQ(machine->plan().size(reel), 13 * reel + c.beyondStagger[reel]);
    ASSERT_TRUE(hurry());
    for (int reel = 2; reel < 5; ++reel) EXPECT_FALSE(visible(numbered("reel%d_bonus", reel)));
  }
}

TEST_F(DonutDiner, CoinsAreCollectedReelByReelAndEverySecondPressSkipsOne) {
  answerCoins({{2, 500}, {5, 5'000'000'000}, {1, 20}, {4, 35}});
  ASSERT_TRUE(panelComes());
  pressStop();
  EXPECT_EQ(text("coin_value"), "5000000000");
  pressStop();
  EXPECT_EQ(text("coin_value"), "5000000000");
  pressStop();
  EXPECT_EQ(text("coin_value"), "5000000020");
  seconds(2.6f);
  EXPECT_EQ(text("coin_value"), "5,000,000,520");
  pressStop();
  pressStop();  // the last coin takes its time
  seconds(2);
  EXPECT_EQ(machine->spin().getState(), Step::Result);
  ASSERT_TRUE(finish());
  EXPECT_EQ(text("coin_value"), "5,000,000,555");
  EXPECT_TRUE(visible("bonusEffectLayer/effect_2/transValue"));

  answerCoins({{0, 0}, {1, 0}, {2, 0}});
  ASSERT_TRUE(finish());
  EXPECT_EQ(text("coin_value"), "0");
  EXPECT_FALSE(visible("bonusEffectLayer/effect_2/transValue"));
}

TEST_F(DonutDiner, TheEventDressesTheMachineThatItCounts) {
  const float plain = part("container")->position().y;
  engine::Listeners event;
  event.on(SlotScene::kLeastBet, [](engine::Event& e) { e.data<LeastBet>()->total = 1000; });
  SlotModel::getInstance()->clear();
  ASSERT_TRUE(enter("donutDiner"));
  EXPECT_EQ(part("container")->position().y, plain + 12);
}

}  // namespace
