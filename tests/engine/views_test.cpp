// Scrolling, turning and filling views under real touches.
#include "engine/widgets/views.h"

#include <cmath>
#include <set>

#include "engine/anim/action.h"
#include "engine/app/touch.h"
#include "engine/headless_fixture.h"

namespace engine {
namespace {

class ViewsTest : public HeadlessTest {
 protected:
  static Layout* block(Size s, std::string name = {}) {
    Layout* l = Layout::create();
    l->setSize(s);
    l->setName(std::move(name));
    return l;
  }
  // A window of 400 x 200 at (100, 100) onto a row of 1000.
  static ScrollView* row() {
    // The inner container's x runs from 0 at the start to 400 - 1000 = -600 at the end. The tests
    // below count on these limits.
    ScrollView* v = add(ScrollView::create({400, 200}));
    v->setPosition({100, 100});
    v->inner()->setSize({1000, 200});
    return v;
  }
  static float x(const ScrollView* v) { return v->inner()->position().x; }
  static PageView* book(int pages) {
    PageView* v = add(PageView::create({300, 200}));
    // Pages are named a, b, c and so on, so a name tells which page it is even after others were
    // put in or taken out.
    for (int i = 0; i < pages; ++i) v->addPage(block({300, 200}, std::string(1, static_cast<char>('a' + i))));
    return v;
  }
  // Name of the page that lies in the window.
  static std::string shown(const PageView* v) {
    // Allows less than a point of difference. Halfway through a turn no page qualifies and the
    // answer is "?".
    for (const auto& p : v->children())
      if (std::abs(p->worldBox().x - v->worldBox().x) < 1) return p->name();
    return "?";
  }
};

// The view passes add, children, child and removeAllChildren on to its inner container. That
// container is not listed, has no place in a path, and survives the clearing, which the last drag
// proves.
TEST_F(ViewsTest, ChildrenMeanTheInnerContainer) {
  ScrollView* v = row();
  v->setName("view");
  v->add(block({10, 10}, "cell"));
  ASSERT_EQ(v->children().size(), 1u);
  EXPECT_EQ(v->child("cell")->parent(), v->inner());
  EXPECT_EQ(scene()->find("view/cell"), v->child("cell"));
  v->removeAllChildren();
  EXPECT_TRUE(v->children().empty());
  h.drag({300, 200}, {200, 200}, 10);
  EXPECT_LT(x(v), -50) << "it still scrolls";
}

TEST_F(ViewsTest, TheWheelScrollsWhatADragWouldMove) {
  ScrollView* v = row();
  Layout* cell = block({1000, 200});
  cell->setTouchable(true);
  v->add(cell);
  Node* popup = add(Node::create());
  // Listens over the whole stage. A hidden popup leaves the wheel to the view, and a visible one
  // keeps it away.
  popup->listenTouch({.began = [](const TouchInfo&) { return true; }});
  TextField* search = add(TextField::create("Find", 20));
  search->focus();
  const struct {
    const char* what;
    Vec2 at;
    float points;
    int notches;
    bool covered;
    float x;
  } cases[] = {{"quick notches add up", {300, 200}, 100, 3, false, -300},
               {"beside the view", {600, 200}, 100, 1, false, -300},
               {"behind a popup", {300, 200}, 100, 1, true, -300},
               {"back", {300, 200}, -100, 1, false, -200},
               {"not past the end", {300, 200}, 100, 9, false, -600}};
  // Each case starts where the one before came to rest: three notches lead to -300, one back to
  // -200, and nine more stop at -600 instead of -1100.
  for (const auto& c : cases) {
    popup->setVisible(c.covered);
    // Each notch has a dispatcher of its own and comes one frame after the last, so the adding up
    // of quick notches has to be done by the view.
    for (int i = 0; i < c.notches; ++i, h.frames(1)) TouchDispatcher().wheel(c.at, c.points);
    h.frames(30);
    EXPECT_EQ(x(v), c.x) << c.what;
  }
}

// The first 10 points along the row only win the touch and are not scrolled: a way of 60 moves the
// view from -300 to -250, and a way of exactly 10 cancels the button but moves nothing. Points
// across the row do not count, so 40 of them still make a click.
TEST_F(ViewsTest, TenPointsTakeTheTouchFromAButton) {
  struct Case {
    Vec2 way;
    const char* heard;
    float scrolledTo;
  } cases[] = {{{-9, 0}, "be!", -300}, {{-10, 0}, "bc", -300}, {{0, 40}, "be!", -300}, {{60, -50}, "bc", -250}};
  for (const Case& c : cases) {
    ScrollView* v = row();
    v->inner()->setPosition({-300, 0});
    Button* b = Button::create();
    b->setSize({1000, 200});
    b->setPosition({500, 100});
    std::string log;
    b->onTouch([&](Widget*, Touch t) {
      if (t != Touch::Moved) log += "bmec"[static_cast<int>(t)];
    });
    b->onClick([&](Widget*) { log += "!"; });
    v->add(b);
    h.drag({300, 200}, Vec2{300, 200} + c.way, 4);
    EXPECT_EQ(log, c.heard) << c.way.x << " " << c.way.y;
    EXPECT_EQ(x(v), c.scrolledTo);
    // Takes this view off the stage so that the next case's view is alone under the finger.
    v->removeFromParent();
  }
}

TEST_F(ViewsTest, RawListenerInsideKeepsItsTouch) {
  ScrollView* v = row();
  Node* card = block({400, 200});
  int moved = 0;
  TouchListener l;
  l.began = [](const TouchInfo&) { return true; };
  l.moved = [&](const TouchInfo&) { ++moved; };
  card->listenTouch(l);
  v->add(card);
  // 150 points would be plenty for a takeover, but the listener gets all five moves and the view
  // stays put.
  h.drag({300, 200}, {150, 200}, 5);
  EXPECT_EQ(moved, 5);
  EXPECT_EQ(x(v), 0);
}

TEST_F(ViewsTest, PlacesSetByCodeHoldUntilSomebodyDrags) {
  ScrollView* v = add(ScrollView::create({400, 200}));
  // -700 lies past the end even after the container gets its size, which allows -600. The view
  // leaves such a place alone until a drag, and from then on its limits hold again.
  v->inner()->setPosition({-700, 0});  // remembered from last time, before there is anything in it
  h.frames(5);
  EXPECT_EQ(x(v), -700);
  v->inner()->setSize({1000, 200});
  h.frames(5);
  EXPECT_EQ(x(v), -700);
  h.drag({100, 100}, {130, 100}, 6);
  h.frames(60);
  EXPECT_GE(x(v), -600);
  EXPECT_LE(x(v), -540);
  // An action may move the container as well. It takes 30 frames, and the view does not interfere.
  v->inner()->run(act::moveTo(0.5f, {-200, 0}));
  h.frames(31);
  EXPECT_EQ(x(v), -200);
}

TEST_F(ViewsTest, RunsOutAfterASwipeAndRestsWithinItsEnds) {
  ScrollView* v = row();
  // 60 points in 6 frames, then let go while moving: the view runs on by more than the swipe
  // itself and has come to rest within 90 frames.
  h.drag({400, 200}, {340, 200}, 6);
  const float released = x(v);
  h.frames(90);
  const float rested = x(v);
  EXPECT_LT(rested, released - 60);
  h.frames(10);
  EXPECT_EQ(x(v), rested);

  h.drag({450, 200}, {150, 200}, 6);
  h.frames(3);
  h.tap({300, 200});  // stops it
  const float stopped = x(v);
  h.frames(5);
  EXPECT_EQ(x(v), stopped);

  // Two pulls of 360 points ask for more than the 600 there are, so the run has to finish exactly
  // at the end.
  h.drag({480, 200}, {120, 200}, 4);
  h.drag({480, 200}, {120, 200}, 4);
  h.frames(90);
  EXPECT_EQ(x(v), -600);
  // Slow pulls, 720 points back in all. In the hand the view goes beyond 0, and once released it
  // returns to it.
  h.drag({120, 200}, {480, 200}, 40);
  h.drag({120, 200}, {480, 200}, 40);
  EXPECT_GT(x(v), 0) << "gives way at the end";
  h.frames(30);
  EXPECT_EQ(x(v), 0);
}

TEST_F(ViewsTest, CatchingARunningListPressesNothingInIt) {
  ScrollView* v = row();
  Layout* cell = block({1000, 200});
  int clicks = 0;
  cell->onClick([&](Widget*) { ++clicks; });
  v->add(cell);
  // After 3 frames the list is still running and a tap merely stops it. After 55 it is slow
  // enough, or at rest, for the tap to be a click.
  const struct { int after, clicks; } cases[] = {{3, 0}, {55, 1}, {90, 1}};
  for (const auto& c : cases) {
    v->inner()->setPosition({0, 0});
    h.frames(1);
    h.drag({400, 200}, {340, 200}, 6);
    h.frames(c.after);
    clicks = 0;
    h.tap({300, 200});
    EXPECT_EQ(clicks, c.clicks) << c.after << " frames after the swipe";
  }
  v->inner()->setPosition({0, 0});
  h.frames(1);
  h.drag({400, 200}, {340, 200}, 6);
  h.frames(3);
  const float caught = x(v);
  // Normally 5 points would be too few to scroll. A list caught while running needs no such start
  // and follows at once.
  h.drag({300, 200}, {295, 200}, 1);
  EXPECT_EQ(x(v), caught - 5) << "in hand from the first point on";
}

// With pages of 200 points the view rests at 0, -200, -400 or -600. The cases build on each other.
// A slow pull of 70 falls back because it is under half a page, while the same way in 4 frames
// turns one.
TEST_F(ViewsTest, AViewOfPagesRestsOnWholeOnes) {
  ScrollView* v = row();
  v->setPage(200);
  // Steps count from the page being turned to, not from the place reached so far: from page 2,
  // back, back and forth again ends on 1, even at 5 frames apart.
  const auto step = [&](int pages) { v->turn(pages, 0.5f, false); };
  const struct {
    const char* what;
    std::function<void()> act;
    int page;
  } cases[] = {
      {"a small pull",
       [&] {
         h.drag({300, 200}, {230, 200}, 40);
       },
       0},
      {"a quick flick",
       [&] {
         h.drag({300, 200}, {230, 200}, 4);
       },
       1},
      {"a long pull",
       [&] {
         h.drag({450, 200}, {170, 200}, 60);
       },
       2},
      {"back and forth, faster than it turns", [&] { step(-1), h.frames(5), step(-1), h.frames(5), step(1); }, 1},
      {"a touch on the way",
       [&] {
         step(1), h.frames(9), h.tap({300, 200});
       },
       2},
      {"a notch of the wheel",
       [&] {
         // A notch of 100 points is half a page, yet it turns a whole one back.
         TouchDispatcher().wheel({300, 200}, -100);
       },
       1},
      {"past the end", [&] { step(9); }, 3},
  };
  for (const auto& c : cases) {
    c.act();
    h.frames(60);
    EXPECT_EQ(v->page(), c.page) << c.what;
    EXPECT_EQ(x(v), -200.0f * static_cast<float>(c.page)) << c.what;
  }
}

TEST_F(ViewsTest, ProgrammedScrollingTakesItsTimeAndTellsTheEnds) {
  ScrollView* v = row();
  std::string log;
  v->onScroll([&](ScrollView*, Scroll s) {
    const char c = "sLR"[static_cast<int>(s)];
    // Writes a kind of event once for as long as it repeats: "s" while scrolling, then "R" at -600
    // or "L" at 0.
    if (log.empty() || log.back() != c) log += c;
  });
  for (bool slowDown : {false, true}) {
    log.clear();
    // The goal is given in percent of the way. Half a second is 30 frames, so the end must not be
    // told in the 29th, and the place is exact in the 30th, with or without slowing down.
    v->scroll(100, 0.5f, slowDown);
    h.frames(29);
    EXPECT_GT(x(v), -600);
    EXPECT_EQ(log, "s");
    h.frames(1);
    EXPECT_EQ(x(v), -600);
    EXPECT_EQ(log, "sR");
    v->scroll(0, 0.1f, slowDown);
    h.frames(6);
    EXPECT_EQ(x(v), 0);
    EXPECT_EQ(log, "sRsL");
  }
  // A goal that is not a number neither moves the view nor tells anything.
  v->scroll(NAN, 0.1f, false);
  h.frames(10);
  EXPECT_EQ(log, "sRsL");
}

TEST_F(ViewsTest, AColumnBeginsAtItsTop) {
  ScrollView* v = add(ScrollView::create({200, 300}, true));
  v->inner()->setSize({200, 1000});
  // y grows upwards, so the top of 1000 points shows in a window of 300 when the container is at
  // 300 - 1000 = -700. Scrolling to 100 percent brings it to 0, the bottom.
  EXPECT_EQ(v->inner()->position().y, -700);
  v->scroll(100, 0, false);
  h.frames(1);
  EXPECT_EQ(v->inner()->position().y, 0);

  ListView* list = add(ListView::create({200, 300}));
  list->setGap(10);
  for (int i = 0; i < 5; ++i) list->add(block({200, 90}));
  // Five blocks of 90 and four gaps of 10 make 490. The first block fills 210 to 300, and the
  // second begins one gap and one block lower, at 110.
  EXPECT_EQ(list->inner()->size().h, 490);
  EXPECT_EQ(list->children()[0]->worldBox(), (Rect{0, 210, 200, 90}));
  EXPECT_EQ(list->children()[1]->worldBox(), (Rect{0, 110, 200, 90}));
}

TEST_F(ViewsTest, PagesTurnAndTellOnlyChanges) {
  PageView* v = book(4);
  std::string told;
  // Writes the page number at each notice, so a case expects exactly one digit per change. An
  // empty text means that nobody was told.
  v->onTurned([&](PageView* p) { told += std::to_string(p->current()); });
  struct Case {
    const char* what;
    std::function<void()> act;
    const char *told, *shown;
  } cases[] = {
      {"nothing", [] {}, "", "a"},
      {"the same page", [&] { v->scrollTo(0), v->jumpTo(0); }, "", "a"},
      {"outside", [&] { v->scrollTo(4), v->jumpTo(-1); }, "", "a"},
      {"a small pull",
       [&] {
         h.drag({200, 50}, {120, 50}, 40);
       },
       "", "a"},
      {"a long pull",
       [&] {
         h.drag({290, 50}, {90, 50}, 60);
       },
       "1", "b"},
      {"a quick flick",
       [&] {
         h.drag({200, 50}, {120, 50}, 4);
       },
       "2", "c"},
      {"past the end",
       [&] {
         v->jumpTo(3), h.drag({290, 50}, {10, 50}, 5);
       },
       "3", "d"},
      {"two quick steps", [&] { v->scrollTo(v->current() - 1), v->scrollTo(v->current() - 1); }, "1", "b"},
      {"there and back", [&] { v->scrollTo(2), h.frames(3), v->scrollTo(1); }, "", "b"},
      {"a jump", [&] { v->jumpTo(3); }, "3", "d"},
      {"not touchable",
       [&] {
         v->setTouchable(false), h.drag({10, 50}, {290, 50}, 5);
       },
       "", "d"},
  };
  // The cases run on from each other. Asking for a page changes current() at once, so two quick
  // steps from 3 arrive at 1 and only that is told. Going to 2 and back within 3 frames tells
  // nothing.
  for (const Case& c : cases) {
    told.clear();
    c.act();
    h.frames(40);
    EXPECT_EQ(told, c.told) << c.what;
    EXPECT_EQ(shown(v), c.shown) << c.what;
  }
}

TEST_F(ViewsTest, InsertingAndRemovingKeepsThePageOnShow) {
  PageView* v = book(3);
  int told = 0;
  v->onTurned([&](PageView*) { ++told; });
  v->jumpTo(1);
  h.frames(1);
  // Forgets the notice from the jump. From here on page numbers shift while the picture stays, and
  // that must not count as turning.
  told = 0;
  v->insertPage(block({300, 200}, "x"), 0);
  // An index past the end adds the page at the end. The order is now x, a, b, c, y, which makes b
  // number 2.
  v->insertPage(block({300, 200}, "y"), 9);
  EXPECT_EQ(v->current(), 2);
  EXPECT_EQ(shown(v), "b");
  v->removePage(0);
  v->removePage(0);
  EXPECT_EQ(v->current(), 0);
  EXPECT_EQ(shown(v), "b");
  // This time the shown page itself goes, and the next one moves into its place, still without a
  // notice.
  v->removePage(0);
  EXPECT_EQ(shown(v), "c");
  h.frames(40);
  EXPECT_EQ(told, 0);
  EXPECT_EQ(v->pageCount(), 2);
}

// The banner of the lobby: three rounds of pictures, and a jump to the same picture at both ends.
TEST_F(ViewsTest, EndlessPages) {
  PageView* v = book(6);
  std::string told;
  v->onTurned([&](PageView* p) {
    const int c = p->current();
    told += std::to_string(c);
    // The jump is made from inside the notice and is told in turn. Six steps therefore give seven
    // digits: 1 to 5, the jump to 1, and the last step to 2.
    if (c == 5) p->jumpTo(1);
    if (c == 0) p->jumpTo(2);
  });
  for (int i = 0; i < 6; ++i) {
    v->scrollTo(v->current() + 1);
    h.frames(40);
  }
  EXPECT_EQ(told, "1234512") << "the 1 after the 5 is the jump";
}

TEST_F(ViewsTest, TableHasCellsOnlyForRowsInSight) {
  int made = 0, count = 1000;
  std::set<TableCell*> all;
  std::string touched;
  TableSource source;
  source.count = [&] { return count; };
  source.cellSize = [] { return Size{200, 50}; };
  source.cell = [&](TableView* t, int) {
    // A cell that has left the window is handed out again, and null means that none is spare.
    // "made" counts how often a new one was needed.
    TableCell* c = t->dequeue();
    if (!c) ++made, c = TableCell::create();
    return c;
  };
  // The source does not set the tag. The table does, and it equals the row number.
  source.touched = [&](TableCell* c, Vec2) { touched += std::to_string(c->tag()) + " "; };
  // Creating the table asks for no cells, only reload() does. 300 points then hold six rows of 50,
  // or seven when the first and last are cut.
  TableView* t = add(TableView::create({200, 300}, source));
  EXPECT_TRUE(t->children().empty());
  t->reload();
  EXPECT_EQ(t->children().size(), 6u);
  EXPECT_EQ(t->cellAt(0)->worldBox(), (Rect{0, 250, 200, 50}));
  EXPECT_FALSE(t->cellAt(6));

  for (int i = 0; i < 30; ++i) {
    h.drag({100, 20}, {100, 280}, 5);
    ASSERT_LE(t->children().size(), 7u);
  }
  h.frames(100);
  // The drags pass some 150 rows, so a limit of 14 cells holds only if they are used again.
  EXPECT_LE(made, 14);
  t->scroll(100, 0, false);
  h.frames(1);
  ASSERT_TRUE(t->cellAt(999));
  EXPECT_EQ(t->cellAt(999)->worldBox(), (Rect{0, 0, 200, 50}));
  h.tap({100, 25});
  h.tap({100, 75});
  EXPECT_EQ(touched, "999 998 ");

  // A widget that swallows keeps the row from hearing.
  Button* b = Button::create();
  b->setSize({50, 50});
  b->setPosition({25, 25});
  t->cellAt(999)->add(b);
  h.tap(b);
  EXPECT_EQ(touched, "999 998 ");

  // Two rows are shorter than the window. They sit at its top, not its bottom, and a drag does not
  // move them.
  count = 2;
  t->reload();
  EXPECT_EQ(t->children().size(), 2u);
  EXPECT_EQ(t->cellAt(0)->worldBox(), (Rect{0, 250, 200, 50}));
  h.drag({100, 20}, {100, 280}, 5);
  EXPECT_EQ(t->cellAt(0)->worldBox(), (Rect{0, 250, 200, 50})) << "nothing to scroll";
}

}  // namespace
}  // namespace engine
