// Overlays that ask for patience.
#include "engine/headless_fixture.h"
#include "engine/widgets/widgets.h"
#include "ui/indicator_view.h"
#include "ui/processing_layer.h"
#include "ui/progressing_layer.h"

namespace {

using engine::Node;

// Googletest builds a new fixture for each test, so every test starts with no timeouts counted.
// The listener counts rather than sets a flag, because a second event from the same wait would be
// an error too.
class WaitingTest : public engine::HeadlessTest {
 protected:
  WaitingTest() {
    root->setPosition({667, 375});
    root->on("ProgressingTimeoutEvent", [this](engine::Event&) { ++timeOuts; });
  }
  // Initializers of members run before the constructor's body, so this node exists when the body
  // moves it to (667, 375), half of 1334 by 750.
  Node* root = add(Node::create());  // as in a popup: the origin is the middle
  int timeOuts = 0;
};

TEST_F(WaitingTest, PatienceEndsOnce) {
  ProgressingLayer* wait = ProgressingLayer::create();
  ASSERT_TRUE(wait);
  root->add(wait);
  EXPECT_EQ(wait->worldBox().x, 0);
  EXPECT_EQ(wait->worldBox().w, 1334);
  // Sixty frames make a second here. For 30 the event must stay away for 29 * 60 = 1740 frames, 7
  // of them run before the second show, and then come within 80 more. The 0 stands for no call of
  // setTimeOut, so that round proves the usual minute and also that the 30 of the round before is
  // forgotten.
  struct Case {
    float set, least, most;  // seconds to the event
  } cases[] = {{30, 29, 30.2f}, {0, 59, 60.2f}};
  for (const Case& c : cases) {
    timeOuts = 0;
    if (c.set > 0) wait->setTimeOut(c.set);
    wait->setVisible(true);
    h.frames(7);
    wait->setVisible(true);  // no second timer
    h.frames(static_cast<int>(c.least * 60) - 7);
    EXPECT_EQ(timeOuts, 0) << c.set;
    EXPECT_TRUE(h.until([&] { return timeOuts > 0; }, 80)) << c.set;
    EXPECT_FALSE(wait->visible());
    // A second timer, started by the repeated show 7 frames later, would fire within these frames.
    h.frames(200);
    EXPECT_EQ(timeOuts, 1) << c.set;
  }
  wait->setTimeOut(2);
  wait->setVisible(true);
  // Hidden after 30 of its 120 frames, the wait must drop its timer; the count stays at the 1 of
  // the last round.
  h.frames(30);
  wait->setVisible(false);
  h.frames(300);
  EXPECT_EQ(timeOuts, 1) << "the answer came in time";
  wait->setVisible(true);
  h.frames(300);
  EXPECT_EQ(timeOuts, 1) << "the next wait is as long as usual";
}

TEST_F(WaitingTest, ProgressNeedsItsFile) {
  put("common/ProgressingLayer.json", R"({"kids": {"timeoutText": {"text": ""}}})");
  EXPECT_FALSE(ProgressingLayer::create());
}

TEST_F(WaitingTest, TheBusyOverlayTurnsAndBlocks) {
  // Without a parent there is no overlay, and the caller gets null.
  EXPECT_FALSE(ProcessingLayer::create(nullptr, 1));
  int below = 0;
  engine::Layout* ground = add(engine::Layout::create());
  // The ground fills the screen, so the same tap reaches it as soon as nothing lies above.
  ground->setSize({1334, 750});
  ground->onClick([&](engine::Widget*) { ++below; });
  ProcessingLayer* busy = ProcessingLayer::create(scene(), 15555);
  EXPECT_EQ(busy->z(), 15555);
  const Node* spinner = busy->children().front().get();
  busy->setVisible(true);
  h.frames(30);
  // A quarter turn in 30 frames, which is 180 degrees a second.
  EXPECT_NEAR(spinner->rotation(), 90, 0.1f);
  h.tap({100, 100});
  EXPECT_EQ(below, 0);
  busy->setVisible(false);
  h.tap({100, 100});
  EXPECT_EQ(below, 1);
  h.frames(30);
  EXPECT_NEAR(spinner->rotation(), 90, 0.1f) << "at rest while hidden";
}

TEST_F(WaitingTest, TheIndicatorShowsWhileItMoves) {
  IndicatorView* view = IndicatorView::create();
  ASSERT_TRUE(view);
  const auto* picture = dynamic_cast<engine::Sprite*>(view->children().front().get());
  root->add(view);
  EXPECT_FALSE(picture->visible());
  view->startAnimating();
  const engine::SpriteFrame* first = picture->frame();
  h.frames(7);
  EXPECT_TRUE(picture->visible());
  EXPECT_NE(picture->frame(), first);
  // The flag must be off before the stop, or the picture would vanish with it. Afterwards
  // updateVisibility() applies the changed flag to a view that already stands still.
  view->setHidesWhenStopped(false);
  view->stopAnimating();
  EXPECT_TRUE(picture->visible());
  view->setHidesWhenStopped(true);
  view->updateVisibility();
  EXPECT_FALSE(picture->visible());
}

}  // namespace
