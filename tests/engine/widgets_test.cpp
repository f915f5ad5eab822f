// Who hears a touch, in which order, and what the widgets make of it.
#include "engine/widgets/widgets.h"

#include <SDL_image.h>

#include <algorithm>
#include <cmath>

#include "engine/headless_fixture.h"

namespace engine {
namespace {

class WidgetsTest : public HeadlessTest {
 protected:
  // Writes what the widget hears: its letter, then b(egan) m(oved) e(nded) c(ancelled), "!" for a click.
  void listen(Widget* w, char letter) {
    w->onTouch([this, letter](Widget*, Touch t) { log += {letter, "bmec"[static_cast<int>(t)], ' '}; });
    w->onClick([this, letter](Widget*) { log += {letter, '!', ' '}; });
  }
  static Layout* box(Rect r) {
    Layout* l = add(Layout::create());
    l->setPosition({r.x, r.y});
    l->setSize({r.w, r.h});
    return l;
  }
  std::string log;
};

// Leaving the box of 100 to 200 before letting go turns the end into a cancel, and there is no
// click. Inside it, the end is heard before the click.
TEST_F(WidgetsTest, ReleaseInsideIsAClick) {
  struct Case {
    Vec2 to;
    const char* heard;
  } cases[] = {{{110, 110}, "wb wm we w! "}, {{250, 110}, "wb wm wc "}};
  Layout* w = box({100, 100, 100, 100});
  listen(w, 'w');
  for (const Case& c : cases) {
    log.clear();
    h.drag({150, 150}, c.to, 1);
    EXPECT_EQ(log, c.heard) << c.to.x;
  }
}

TEST_F(WidgetsTest, ThreeSwitches) {
  struct Case {
    bool touchable, enabled, bright;
    const char* heard;
  } cases[] = {
      {true, true, true, "fb fe f! "},
      {true, true, false, "fb fe f! "},  // dark, nothing else
      {true, false, true, ""},           // silent, but still in the way
      {false, true, true, "bb be b! "},  // not there for the touch
  };
  Layout* behind = box({0, 0, 300, 300});
  Layout* front = box({0, 0, 300, 300});
  listen(behind, 'b');
  listen(front, 'f');
  for (const Case& c : cases) {
    log.clear();
    front->setTouchable(c.touchable);
    front->setEnabled(c.enabled);
    front->setBright(c.bright);
    h.tap({10, 10});
    EXPECT_EQ(log, c.heard) << c.touchable << c.enabled << c.bright;
  }
  // Without a handler a layout lets touches through, unless it is made a wall.
  Layout* plain = box({0, 0, 300, 300});
  log.clear();
  h.tap({10, 10});
  EXPECT_EQ(log, "bb be b! ");
  // With touching switched on the layout stops the tap although it has no handler, so the log does
  // not grow. Hidden, it is out of the way again.
  plain->setTouchable(true);
  h.tap({10, 10});
  EXPECT_EQ(log, "bb be b! ");
  plain->setVisible(false);
  h.tap({10, 10});
  EXPECT_EQ(log, "bb be b! bb be b! ");
}

TEST_F(WidgetsTest, ClippedAwayIsOutOfReach) {
  Layout* window = box({0, 0, 100, 100});
  Button* b = Button::create();
  b->setSize({200, 100});
  // A button is placed by its middle, a layout by its corner. This one covers 0 to 200 and sticks
  // out of its window by 100, so the tap at 150 is outside the window and the one at 90 is inside
  // both.
  b->setPosition({100, 50});
  window->add(b);
  listen(b, 'b');
  h.tap({150, 50});
  EXPECT_EQ(log, "bb be b! ");
  window->setClip(true);
  log.clear();
  h.tap({150, 50});
  EXPECT_EQ(log, "");
  h.tap({90, 50});
  EXPECT_EQ(log, "bb be b! ");
}

// On release the box's touch handler comes first and still sees the old state. Then the state
// changes and the select handler is told, and the row behind hears its touch last, with the new
// state. Handlers rely on this order.
TEST_F(WidgetsTest, CheckBoxTogglesBetweenItsHandlers) {
  Layout* row = box({0, 0, 300, 100});
  CheckBox* check = CheckBox::create("", "");
  check->setSize({50, 50});
  check->setPosition({50, 50});
  // Lets the row behind hear the same touch.
  check->setSwallow(false);
  row->add(check);
  auto state = [&] { return check->selected() ? "1 " : "0 "; };
  check->onTouch([&](Widget*, Touch t) {
    if (t == Touch::Ended) log += std::string("touch") + state();
  });
  check->onSelect([&](CheckBox*, bool on) { log += std::string("select") + (on ? "1 " : "0 "); });
  row->onTouch([&](Widget*, Touch t) {
    if (t == Touch::Ended) log += std::string("row") + state();
  });
  h.tap(check);
  h.tap(check);
  EXPECT_EQ(log, "touch0 select1 row1 touch1 select0 row0 ");
  // Setting the state by code calls no handler, so a handler may do it without starting a circle.
  check->setSelected(true);
  EXPECT_EQ(log, "touch0 select1 row1 touch1 select0 row0 ");
}

TEST_F(WidgetsTest, HandlerMayThrowItsOwnButtonAway) {
  Button* b = add(Button::create());
  b->setSize({100, 100});
  b->setPosition({200, 200});
  Weak<Button> watch(b);
  // The handler takes itself off the button and the button off the stage, and reads its captured
  // text afterwards. Both must last until the call returns, and the click that follows is still
  // delivered.
  b->onTouch([&, kept = std::string("still here, and long enough for the heap")](Widget* w, Touch t) {
    if (t != Touch::Ended) return;
    w->onTouch(nullptr);
    w->removeFromParent();
    log += kept;
  });
  b->onClick([&](Widget*) { log += " click"; });
  h.tap(b);
  h.frames(2);
  EXPECT_EQ(log, "still here, and long enough for the heap click");
  // Once the touch is over nothing holds the button any longer.
  EXPECT_FALSE(watch);
}

TEST_F(WidgetsTest, ButtonThatLeftUnderTheTouchComesBackFresh) {
  // The reference keeps the button alive between its removal and its return.
  RefPtr<Button> b = add(Button::create());
  b->setSize({100, 100});
  b->setPosition({200, 200});
  b->onTouch([&](Widget* w, Touch t) {
    log += "bmec"[static_cast<int>(t)];
    if (t == Touch::Began) w->removeFromParent();
  });
  h.tap({200, 200});
  add(b.get());
  h.tap({200, 200});
  // Having left the stage during began, the button hears neither end nor cancel. The second tap
  // starts anew, with no trace of the first touch.
  EXPECT_EQ(log, "bb");
}

// A red square of 100 points; what is seen of it in a line through its middle.
TEST_F(WidgetsTest, ButtonGivesWaySpringsBackAndTurnsGrey) {
  SDL_Surface* red = SDL_CreateRGBSurfaceWithFormat(0, 100, 100, 32, SDL_PIXELFORMAT_ARGB8888);
  SDL_FillRect(red, nullptr, 0xffff0000);
  put("red.txt", "");  // makes the folder
  IMG_SavePNG(red, (folder.path() + "files/red.png").c_str());
  SDL_FreeSurface(red);
  Button* b = add(Button::create("red.png"));
  b->setPosition({400, 400});

  uint32_t middle = 0;
  // Takes a picture of the stage and counts the pixels in one row that are not black, ignoring
  // alpha. It also stores the colour at x = 400 in "middle", so that is as old as the last call.
  auto width = [&] {
    const std::string file = folder.path() + "shot.png";
    EXPECT_TRUE(h.shot(file));
    SDL_Surface* loaded = IMG_Load(file.c_str());
    SDL_Surface* s = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_ARGB8888, 0);
    // The pitch is in bytes, hence the step in char before the cast to whole pixels.
    const auto* row = reinterpret_cast<uint32_t*>(static_cast<char*>(s->pixels) + 350 * s->pitch);
    const auto seen = std::count_if(row, row + s->w, [](uint32_t p) { return (p & 0xffffff) != 0; });
    middle = row[400] & 0xffffff;
    SDL_FreeSurface(s);
    SDL_FreeSurface(loaded);
    return static_cast<int>(seen);
  };
  EXPECT_EQ(width(), 100);
  int held = 0, widest = 0;
  b->onTouch([&](Widget*, Touch t) {
    // Measured from inside the handler, since by the time the drag returns the button is no longer
    // held.
    if (t == Touch::Ended) held = width();
  });
  h.drag({400, 400}, {401, 400}, 5);
  // Held down, the button shrinks from 100 to 94 points. After the release it swings beyond its
  // size, to 103 or more, and is back at exactly 100 after 8 frames.
  EXPECT_EQ(held, 94);
  for (int i = 0; i < 8; ++i) {
    h.frames(1);
    widest = std::max(widest, width());
  }
  EXPECT_GE(widest, 103);
  EXPECT_EQ(width(), 100);
  EXPECT_EQ(middle, 0xff0000u);
  b->setBright(false);
  // Takes a new picture, which the colour check below reads. Pure red has 255 between red and
  // green, while grey brings them within 16 of each other.
  EXPECT_EQ(width(), 100);
  const int r = static_cast<int>(middle >> 16), g = static_cast<int>(middle >> 8 & 255);
  EXPECT_LT(std::abs(r - g), 16) << std::hex << middle;
}

TEST_F(WidgetsTest, PercentIsClampedAndNeverRounded) {
  LoadingBar* bar = LoadingBar::create("");
  // What is not a number becomes 0, and infinity counts as too large and becomes 100. Fractions
  // come back exactly as they were set.
  const std::pair<float, float> cases[] = {{33.337f, 33.337f}, {-4, 0}, {1e9f, 100}, {NAN, 0}, {INFINITY, 100}};
  for (auto [set, got] : cases) {
    bar->setPercent(set);
    EXPECT_EQ(bar->percent(), got);
  }
}

TEST_F(WidgetsTest, TextFieldOwnsTheKeyboardWhileItIsInUse) {
  TextField* field = add(TextField::create("Search"));
  ASSERT_TRUE(field);
  field->setSize({300, 50});
  field->setPosition({400, 400});
  field->setMax(4);
  // Typing goes to the field in use. There is none yet, so the text is dropped and not kept for
  // later.
  TextField::typed("lost");
  EXPECT_EQ(field->text(), "");
  h.tap(field);
  EXPECT_TRUE(field->focused());
  // The limit of 4 counts characters, not bytes: a, é, € and x fit although they take 7 bytes in
  // UTF-8. The line break is left out and uses up no place, and y is one too many.
  TextField::typed("aé\n€xy");
  EXPECT_EQ(field->text(), "aé€x");
  // Each backspace removes a whole character, so the three bytes of € go together.
  TextField::typed("\b\b");
  EXPECT_EQ(field->text(), "aé");
  h.tap({10, 10});
  EXPECT_FALSE(field->focused());
  TextField::typed("z");
  EXPECT_EQ(field->text(), "aé");
}

TEST_F(WidgetsTest, TheBackKeyEndsTheWritingFirst) {
  TextField* field = add(TextField::create("Dear friends"));
  int left = 0;
  scene()->onKey([&](Key) { ++left; });
  h.tap(field);
  TextField::typed("Hello");
  // The first press is used up by the field, and the scene does not hear it. With no field in use
  // the second reaches the scene, and the text written so far is kept.
  h.key(Key::Back);
  EXPECT_FALSE(field->focused());
  EXPECT_EQ(left, 0);
  h.key(Key::Back);
  EXPECT_EQ(left, 1);
  EXPECT_EQ(field->text(), "Hello");
}

}  // namespace
}  // namespace engine
