// Who gets a touch, and who loses it.
#include "engine/app/touch.h"

#include "engine/app/loop.h"
#include "engine/headless_fixture.h"
#include "engine/widgets/widgets.h"

namespace engine {
namespace {

using Log = std::vector<std::string>;

class Touches : public HeadlessTest {
 protected:
  struct Pad : Node {  // a widget's bare bones
    bool init(std::string name, Log* l, Rect box) {
      setName(std::move(name));
      setPosition({box.x, box.y});
      setSize({box.w, box.h});
      log = l;
      return true;
    }
    bool touchBegan(const TouchInfo&) override { return say("began", takes); }
    void touchMoved(const TouchInfo&) override { say("moved"); }
    void touchEnded(const TouchInfo&) override { say("ended"); }
    void touchCancelled(const TouchInfo&) override { say("cancelled"); }
    bool swallowsTouch() const override { return swallows; }
    // Asks for a touch that began on a widget inside it, once the finger is 10 points to the side
    // of where it started. Height does not matter.
    bool takesOver(const TouchInfo& t) override { return scrolls && std::abs(t.pos.x - t.start.x) >= 10; }
    // A clipping pad turns away points outside its box, for its children as well as for itself.
    bool reaches(Vec2 p) const override { return !clips || worldBox().contains(p); }
    // Writes the line first and answers second, so a pad that refuses a touch still appears in the
    // log as "began".
    bool say(const char* what, bool answer = true) {
      log->push_back(name() + " " + what);
      return answer;
    }
    bool takes = true, swallows = true, scrolls = false, clips = false;
    Log* log = nullptr;
  };
  Pad* pad(const char* name, Rect box, Node* parent = nullptr) {
    Pad* p = make<Pad>(name, &log, box);
    (parent ? parent : scene())->add(p);
    return p;
  }
  // The handlers copy the name, since they are called long after this function has returned.
  // "takes" is the answer to began, and "swallow" decides whether those further back are asked
  // too.
  TouchListener raw(std::string name, bool takes, bool swallow) {
    TouchListener l;
    l.began = [this, name, takes](const TouchInfo&) {
      log.push_back(name + " began");
      return takes;
    };
    l.moved = [this, name](const TouchInfo&) { log.push_back(name + " moved"); };
    l.ended = [this, name](const TouchInfo&) { log.push_back(name + " ended"); };
    l.cancelled = [this, name](const TouchInfo&) { log.push_back(name + " cancelled"); };
    l.swallow = swallow;
    return l;
  }
  Log tap(Vec2 p) {
    log.clear();
    h.tap(p);
    return log;
  }
  Log drag(Vec2 from, Vec2 to, int frames) {
    log.clear();
    h.drag(from, to, frames);
    return log;
  }
  Log log;
};

TEST_F(Touches, GoFrontToBackUntilSwallowed) {
  Pad* back = pad("back", {0, 0, 200, 200});
  // A negative z puts this child behind its own parent. It is also 100 points wider, so at x = 250
  // it is the one hit.
  pad("behind", {0, 0, 300, 200}, back)->setZ(-1);
  Pad* child = pad("child", {0, 0, 50, 50}, back);
  EXPECT_EQ(tap({10, 10}), (Log{"child began", "child ended"}));
  // A pad that refuses hears nothing more, and the touch goes on to the parent.
  child->takes = false;
  EXPECT_EQ(tap({10, 10}), (Log{"child began", "back began", "back ended"}));
  child->takes = true;
  // Taking without swallowing shares the touch: both pads hear it to the end, the front one first.
  child->swallows = false;
  EXPECT_EQ(tap({10, 10}), (Log{"child began", "back began", "child ended", "back ended"}));
  EXPECT_EQ(tap({100, 100}), (Log{"back began", "back ended"}));
  EXPECT_EQ(tap({250, 100}), (Log{"behind began", "behind ended"}));
  // At scale 0 the child has no area left and misses even a touch on its own corner.
  child->setScale(0);
  EXPECT_EQ(tap({0, 0}), (Log{"back began", "back ended"}));
}

TEST_F(Touches, WidgetsMustBeSeen) {
  Pad* view = pad("view", {0, 0, 100, 100});
  Pad* inside = pad("inside", {50, 0, 100, 100}, view);
  inside->setOpacity(0);  // does not matter
  // The child spans 50 to 150 and its parent ends at 100. A parent that does not clip leaves the
  // part sticking out touchable.
  EXPECT_EQ(tap({120, 50}), (Log{"inside began", "inside ended"}));
  view->clips = true;
  EXPECT_EQ(tap({120, 50}), Log{});
  EXPECT_EQ(tap({80, 50}), (Log{"inside began", "inside ended"}));
  view->setVisible(false);
  EXPECT_EQ(tap({80, 50}), Log{});
}

TEST_F(Touches, RawListenersAreAskedEverywhereAndWhileHidden) {
  pad("back", {0, 0, 500, 500});
  // The layer has no size and is hidden, yet its listener comes before the pad. Pausing the node
  // is what silences it.
  Node* layer = add(Node::create());
  layer->setVisible(false);
  const int id = layer->listenTouch(raw("popup", true, true));
  EXPECT_EQ(tap({10, 10}), (Log{"popup began", "popup ended"}));
  layer->pause();
  EXPECT_EQ(tap({10, 10}), (Log{"back began", "back ended"}));
  layer->resume();
  layer->unlistenTouch(id);
  layer->listenTouch(raw("reel", true, false));
  EXPECT_EQ(tap({10, 10}), (Log{"reel began", "back began", "reel ended", "back ended"}));
}

TEST_F(Touches, ScrollingViewTakesOverFromItsWidgets) {
  Pad* page = pad("page", {0, 0, 400, 400});
  Pad* view = pad("view", {0, 0, 300, 300}, page);
  Pad* button = pad("button", {0, 0, 100, 100}, view);
  page->scrolls = view->scrolls = true;
  // 9 points are one short of a takeover. In the next drag the first of two steps makes exactly
  // 10: the button is cancelled and the view hears that same move. The page could scroll too, but
  // the view is nearer to the button.
  EXPECT_EQ(drag({50, 50}, {59, 50}, 1), (Log{"button began", "button moved", "button ended"}));
  EXPECT_EQ(drag({50, 50}, {70, 50}, 2),
            (Log{"button began", "button cancelled", "view moved", "view moved", "view ended"}));
  view->scrolls = false;
  // Button and view now share the touch, and the view swallows it, so the page has not heard
  // began. It takes over all the same, and both holders are cancelled.
  button->swallows = false;
  EXPECT_EQ(drag({50, 50}, {70, 50}, 1),
            (Log{"button began", "view began", "button cancelled", "view cancelled", "page moved", "page ended"}));
  // A touch held by a raw listener is not taken over, even though the page would scroll at 20
  // points.
  button->listenTouch(raw("raw", true, true));
  EXPECT_EQ(drag({50, 50}, {70, 50}, 1), (Log{"raw began", "raw moved", "raw ended"}));
}

TEST_F(Touches, TouchesAreApart) {
  pad("a", {0, 0, 100, 100});
  pad("b", {100, 0, 100, 100});
  TouchDispatcher touches;
  touches.began(0, {50, 50});
  touches.began(1, {150, 50});
  // Touch 1 moves onto "a" but stays with "b", where it began. After cancelAll its end finds
  // nobody to tell.
  touches.moved(1, {50, 50});
  touches.ended(0, {150, 50});
  touches.cancelAll();
  touches.ended(1, {50, 50});
  EXPECT_EQ(log, (Log{"a began", "b began", "b moved", "a ended", "b cancelled"}));
}

TEST_F(Touches, WhoLeavesTheStageLosesTheTouch) {
  // One pad is held by the test and outlives its removal, the other belongs to the stage alone.
  // The first is told of the loss, the second is simply gone, and later moves and ends of either
  // touch reach nobody.
  RefPtr<Node> kept = pad("kept", {0, 0, 100, 100});
  const Weak<Node> lost(pad("lost", {100, 0, 100, 100}));
  h.frames(1);
  TouchDispatcher touches;
  touches.began(0, {50, 50});
  touches.began(1, {150, 50});
  log.clear();
  scene()->removeAllChildren();
  EXPECT_FALSE(lost) << "a touch keeps nobody alive";
  touches.moved(0, {50, 60});
  touches.ended(0, {50, 60});
  touches.ended(1, {50, 60});
  EXPECT_EQ(log, Log{"kept cancelled"});
}

TEST_F(Touches, AQuickOneOnANeighbourMeansTheNeighbour) {
  int clicks = 0;
  Node* panel = add(Node::create());
  Layout* chips[2];
  // Two buttons side by side, at 0 to 40 and 40 to 80. The first lies in the panel and the second
  // outside it, so the panel can vanish with only one of them.
  for (const float x : {0.0f, 40.0f}) {
    Layout* l = chips[x > 0] = Layout::create();
    (x > 0 ? scene() : panel)->add(l);
    l->setPosition({x, 0});
    l->setSize({40, 40});
    l->onClick([&clicks](Widget*) { ++clicks; });
  }
  const struct {
    const char* what;
    Node* goes;
    int clicks;
  } cases[] = {{"it stays", nullptr, 2}, {"it turns into another button", chips[0], 2}, {"all closes", panel, 1}};
  // The second touch, marked as quick, lands 20 points further on. It clicks the neighbour if the
  // first button stays or goes alone, but not if the whole panel has closed. That case has to be
  // last, because the loop shows only the button again and not the panel.
  for (const auto& c : cases) {
    clicks = 0;
    chips[0]->setVisible(true);
    TouchDispatcher touches;
    touches.began(0, {30, 20});
    touches.ended(0, {30, 20});
    if (c.goes) c.goes->setVisible(false);
    touches.began(0, {50, 20}, true);
    touches.ended(0, {50, 20});
    EXPECT_EQ(clicks, c.clicks) << c.what;
  }
}

// Each field of a scratch card hears all touches and refuses those beside it.
TEST_F(Touches, AQuickOneGetsPastWhoLetTheFirstOnePass) {
  Node* behind = add(Node::create());
  behind->listenTouch(raw("behind", true, true));
  // Added last, so it is asked first, and it refuses both touches. The quick second one must still
  // get past it to the listener that took the first.
  add(Node::create())->listenTouch(raw("front", false, true));
  TouchDispatcher touches;
  touches.began(0, {50, 50});
  touches.ended(0, {50, 50});
  log.clear();
  touches.began(0, {50, 50}, true);
  touches.ended(0, {50, 50});
  EXPECT_EQ(log, (Log{"front began", "behind began", "behind ended"}));
}

TEST_F(Touches, MayChangeTheTree) {
  pad("back", {0, 0, 100, 100});
  Node* front = add(Node::create());
  TouchListener l;
  // Removes the whole stage, its own node included, from inside the call. It then refuses, which
  // would pass the touch on to the pad, but the pad has left the stage and hears nothing.
  l.began = [&](const TouchInfo&) {
    scene()->removeAllChildren();
    return false;
  };
  front->listenTouch(l);
  h.frames(1);
  EXPECT_EQ(tap({50, 50}), Log{});
}

}  // namespace
}  // namespace engine
