// Counters: every value on its way, and one end.
#include "ui/number_action.h"

#include <vector>

#include "engine/headless_fixture.h"
#include "engine/widgets/widgets.h"
#include "ui/coin_action.h"

namespace {

using engine::BitmapText;

class NumberActionTest : public engine::HeadlessTest {
 protected:
  // Every step records its value, and ends grows by one for each call that reports the end, so a
  // second end would show.
  NumberAction* count(uint64_t from, uint64_t to, float seconds, const char* prefix = "") {
    NumberAction* a = NumberAction::create(from, to, seconds, prefix);
    a->setActionCallback([this](uint64_t value, bool ended) {
      values.push_back(value);
      ends += ended;
    });
    return a;
  }
  std::vector<uint64_t> values;
  int ends = 0;
  BitmapText* label = add(BitmapText::create("?"));
};

TEST_F(NumberActionTest, EndsExactlyAndOnce) {
  // 2^63, from where values no longer fit a signed 64-bit number. The last case covers a distance
  // of 2^53 + 1, which a double cannot hold exactly, so counting in doubles would miss the end.
  constexpr uint64_t kHuge = uint64_t{1} << 63;
  struct Case {
    uint64_t from, to;
    const char* last;
  } cases[] = {{0, 1000000, "1,000,000"},
               {1000, 0, "0"},
               {kHuge + 5, kHuge + 4000000000000000007, "13,223,372,036,854,775,815"},
               {3, 9007199254740996, "9,007,199,254,740,996"}};
  for (const Case& c : cases) {
    values.clear();
    ends = 0;
    label->run(count(c.from, c.to, 0.5f));
    // Half a second is 30 frames: 29 bring no end, the next one does.
    h.frames(29);
    EXPECT_EQ(ends, 0);
    h.frames(1);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(label->text(), c.last);
    // Values may repeat but never turn back; a count that goes down is checked from its end.
    EXPECT_TRUE(c.from < c.to ? std::is_sorted(values.begin(), values.end())
                              : std::is_sorted(values.rbegin(), values.rend()));
    h.frames(30);
    label->stopActions();
    EXPECT_EQ(values.size(), 30u) << "nothing after the end";
    EXPECT_EQ(values.back(), c.to);
  }
}

TEST_F(NumberActionTest, CutShortItWritesItsEnd) {
  label->setText("0");
  for (const int frames : {0, 10}) {
    values.clear();
    ends = 0;
    NumberAction* a = count(50000, 0, 1, "$");
    a->setCommaFlag(false);
    // Wrapped in a sequence, so stopping the label has to reach the count inside it.
    label->run(engine::act::seq({a}));
    h.frames(frames);
    // 10 of 60 frames cover 50000 / 6, cut down to 8333, which leaves 41667. Before the first
    // frame the label is untouched, but stopping still writes the end and reports it once.
    EXPECT_EQ(label->text(), frames ? "$41667" : "0");
    label->stopActions();
    EXPECT_EQ(label->text(), "$0");
    EXPECT_EQ(ends, 1) << frames;
    EXPECT_EQ(values.back(), 0u);
  }
}

TEST_F(NumberActionTest, SaysNothingWhenItsLabelGoes) {
  label->run(count(0, 100, 1));
  h.frames(10);
  // Unlike stopActions(), losing the label does not jump to the end: the count just stops without
  // reporting.
  label->removeFromParent();
  h.frames(100);
  EXPECT_EQ(ends, 0);
}

// The callback may end the count itself, or take the label away.
TEST_F(NumberActionTest, EndedFromItsOwnCallback) {
  std::string heard;
  NumberAction* a = NumberAction::create(0, 100, 1);
  a->setActionCallback([&](uint64_t value, bool ended) {
    heard += std::to_string(value) + (ended ? "!" : " ");
    // Stopping calls this callback again from within itself, with the end value. The first frame
    // gives 100 / 60, cut down to 1, so "1 " is noted before "100!".
    if (!ended) label->stopActions();
    if (ended) label->removeFromParent();
  });
  label->run(a);
  h.frames(60);
  EXPECT_EQ(heard, "1 100!");
}

TEST_F(NumberActionTest, WritesOnlyIntoTheKindItWasTold) {
  const auto shown = [&](engine::Label* l, LabelTarget kind) {
    add(l);
    l->run(NumberAction::create(0, 1234, 0.1f, "", kind));
    h.frames(6);
    // A label of another kind must keep its "?". Of the nine pairs tried, only the three that
    // match may show the number.
    return l->text() == "1,234";
  };
  for (const LabelTarget kind : {LabelTarget::Text, LabelTarget::BitmapText, LabelTarget::AtlasText}) {
    EXPECT_EQ(shown(engine::Text::create("?"), kind), kind == LabelTarget::Text);
    EXPECT_EQ(shown(BitmapText::create("?"), kind), kind == LabelTarget::BitmapText);
    EXPECT_EQ(shown(engine::AtlasText::create("?"), kind), kind == LabelTarget::AtlasText);
  }
}

TEST_F(NumberActionTest, ACopyStartsFresh) {
  NumberAction* a = count(0, 5000, 0.1f);
  a->setCommaFlag(false);
  // The copy takes over the range and the duration, but neither the callback nor the comma
  // setting: "5,000" has its comma and values stays empty.
  label->run(a->clone());
  h.frames(6);
  EXPECT_EQ(label->text(), "5,000");
  EXPECT_TRUE(values.empty());
  EXPECT_FALSE(NumberAction::create(0, 1, -1));
}

TEST_F(NumberActionTest, CoinsFlyFromNodeToNode) {
  engine::Node *from = add(engine::Node::create()), *to = add(engine::Node::create());
  from->setPosition({100, 100});
  to->setPosition({900, 700});
  CoinAction* shower = add(CoinAction::create());
  ASSERT_TRUE(shower);
  shower->setPosition({50, 50});
  shower->setActionTarget(from, to);
  const engine::Node* coins = shower->children().front().get();
  // The first coin stays hidden for 5 frames and appears with the 6th, still at its start.
  h.frames(5);
  EXPECT_FALSE(coins->visible());
  h.frames(1);
  EXPECT_TRUE(coins->visible());
  // Positions are in the shower's own space, which lies at 50, 50: 100 - 50 = 50 at the start, and
  // 900 - 50 = 850 and 700 - 50 = 650 at the target.
  EXPECT_NEAR(coins->position().x, 50, 0.1f);
  h.frames(120);
  EXPECT_NEAR(coins->position().x, 850, 0.1f);
  EXPECT_NEAR(coins->position().y, 650, 0.1f);
}

}  // namespace
