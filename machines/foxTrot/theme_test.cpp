// What only Fox Trot does.
#include "tests/machines/machine_test.h"

namespace {

class FoxTrot : public ThemeTest {
 protected:
  static std::string wheel(int combo, int frozen = -1) {
    std::string list = R"("freewheel":[)";
    for (int cell = 0; cell < 15; ++cell) list += cell == frozen ? "1," : "0,";
    return list + std::to_string(combo) + ",0]";
  }
  bool play(int combo, int frozen = -1) { return answer({.more = wheel(combo, frozen)}) && finish(); }
  size_t ice(int reel) const { return part(numbered("reel%d_ani", reel))->children().size(); }
  static bool reads(const engine::Node& node, const std::string& words) {
    const auto* label = dynamic_cast<const engine::Label*>(&node);
    return (label && label->text() == words) ||
           std::ranges::any_of(node.children(), [&](const auto& child) { return reads(*child, words); });
  }
};

TEST_F(FoxTrot, OnlyARisingComboIsCounted) {
  const struct {
    int before, now;
    float seconds;
  } cases[] = {{0, 3, 0}, {1, 2, 1.2f}, {2, 6, 1.8f}, {4, 4, 0}, {10, 1, 0}, {3, 0, 0}};
  for (const auto& c : cases) {
    ASSERT_TRUE(enter("foxTrot"));
    ASSERT_TRUE(play(c.before));
    answer({.more = wheel(c.now)});
    ASSERT_TRUE(reach(Step::Result));
    int frames = 0;
    for (; visible("comboCntLayer") && frames < 600; ++frames) h.frames(1);
    EXPECT_NEAR(frames / 60.0, c.seconds, 0.12) << c.before << " to " << c.now;
    if (c.now > 0) {
      EXPECT_EQ(text("comboCntLayer/countText"), std::to_string(c.now));
    }
    EXPECT_TRUE(finish());
  }
}

TEST_F(FoxTrot, APrizeOfAnEarlierVisitsComboHasItsPopupToo) {
  ASSERT_TRUE(enter("foxTrot"));
  answer({.pays = {{PayData::SecondBonus, 120, {}, R"("bucks":4)"}}, .more = wheel(4)});
  EXPECT_TRUE(h.until([&] { return visible("comboCongLayer"); }, 600));
  EXPECT_FALSE(visible("comboCntLayer"));
}

TEST_F(FoxTrot, ThePrizeHasItsPopupAndNoTurnInThePayCycle) {
  ASSERT_TRUE(enter("foxTrot"));
  ASSERT_TRUE(play(3));
  answer({.pays = {{PayData::SecondBonus, 120, {}, R"("bucks":4)"}, {1, 50, {0, 1, 2}}}, .more = wheel(4)});
  ASSERT_TRUE(h.until([&] { return visible("comboCongLayer"); }, 600));
  EXPECT_EQ(text("comboCongLayer/countText"), "4");
  EXPECT_EQ(text("comboCongLayer/coinText"), "$ 120");
  h.frames(2);
  h.tap(part("comboCongLayer/closeBtn"));
  ASSERT_TRUE(reach(Step::Pays));
  for (const float wait : {0.3f, 2.1f}) {
    seconds(wait);
    EXPECT_TRUE(visible("payCoinText"));
    EXPECT_EQ(text("payCoinText"), "50");
    EXPECT_FALSE(reads(*part("payLineLayer"), "+50")) << "the coins are told once";
  }
  ASSERT_TRUE(finish());
  EXPECT_EQ(coins(), balance);
}

TEST_F(FoxTrot, AWildStaysFrozenWhileTheNextSpinTurns) {
  ASSERT_TRUE(enter("foxTrot"));
  ASSERT_TRUE(play(0, 3));
  EXPECT_EQ(ice(3), 0u);
  answer({.more = wheel(0)});
  ASSERT_TRUE(reach(Step::Reels));
  ASSERT_EQ(ice(3), 1u);
  EXPECT_GT(part("reel3_ani")->children().front()->position().y, part("reel3_ani")->size().h * 2 / 3);
  ASSERT_TRUE(reach(Step::Result));
  EXPECT_EQ(ice(3), 0u);
}

TEST_F(FoxTrot, AChangeOfBetIsConfirmedWhileAComboRuns) {
  ASSERT_TRUE(enter("foxTrot"));
  EXPECT_TRUE(room.changeBet(1));
  ASSERT_TRUE(play(4, 1));
  for (const bool yes : {false, true}) {
    EXPECT_FALSE(room.changeBet(0));
    EXPECT_FALSE(room.buttons);
    h.tap(part(yes ? "changeBetLayer/yesBtn" : "changeBetLayer/noBtn"));
    EXPECT_TRUE(room.buttons && !visible("changeBetLayer"));
    EXPECT_EQ(std::ranges::count(room.log, "bet down"), yes);
  }
  EXPECT_TRUE(room.changeBet(1));
  answer();
  ASSERT_TRUE(reach(Step::Reels));
  EXPECT_EQ(ice(1), 0u);
}

}  // namespace
