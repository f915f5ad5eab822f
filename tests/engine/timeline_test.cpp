// Timelines: lengths, ends, events, and where the nodes come to rest.
#include "engine/gfx/picture.h"
#include "engine/scenefile/scenefile.h"
#include "headless_fixture.h"

namespace engine {
namespace {

class TimelineTest : public HeadlessTest {
 protected:
  // The box tracks build on what the scene wrote: x is added to 100 and scale multiplies 2, so
  // frame 0 shows a scale of 2 * 0.5 = 1. The lamp's alpha track replaces the written 10 instead.
  // "nobody" names a child the scene lacks, and "." drives the root itself.
  TimelineTest() {
    put("t/Box.json", R"({
      "kids": {"box": {"at": [100, 50], "scale": 2}, "lamp": {"alpha": 10}},
      "timeline": {"frames": 60,
        "ranges": {"open": [0, 20], "idle": [30, 50], "still": [40, 40]},
        "events": {"0": "begin", "20": "opened", "60": "end"},
        "tracks": {
          "box": {"x": [[0, 0], [60, 60]], "scale": [[0, 0.5], [60, 1]], "rot": [[0, 0], [30, 90, "Out"]]},
          "lamp": {"show": [[0, true], [20, false]], "alpha": [[0, 0], [50, 250]]},
          "nobody": "pulse",
          ".": "drop 0-20"}}})");
    put("t/Empty.json", "{}");
    root = add(loadScene("t/Box.csb"));
    box = root->child("box");
    lamp = root->child("lamp");
    t = Timeline::create("t/Box.csb");
  }
  Node *root = nullptr, *box = nullptr, *lamp = nullptr;
  RefPtr<Timeline> t;
};

TEST_F(TimelineTest, MovesFromTheWrittenPlaceInEitherOrderOfRunAndPlay) {
  root->run(t);
  h.frames(5);
  EXPECT_EQ(box->position().x, 100);  // nothing moves by itself
  t->play(false);
  EXPECT_EQ(box->scale(), (Vec2{1, 1}));  // the first frame shows at once
  // At frame 30 x is 100 + 30, the rotation has just reached its last key, the lamp has been
  // hidden since frame 20, and its opacity is 250 * 30 / 50 = 150.
  h.frames(30);
  EXPECT_EQ(box->position(), (Vec2{130, 50}));
  EXPECT_EQ(box->rotation(), 90);
  EXPECT_FALSE(lamp->visible());
  EXPECT_EQ(lamp->opacity(), 150);
  t->pauseAt(10);
  EXPECT_EQ(box->position().x, 110);
  EXPECT_TRUE(lamp->visible());
  root->stopActions();
  h.frames(10);
  EXPECT_EQ(box->position().x, 110);  // the pose stays

  box->setPosition({0, 0});
  t->setSpeed(2);
  // At speed 2 the 15 frames from 45 to 60 are through within 8. The box ends at 160 although code
  // put it at 0, because the track counts from the scene's 100.
  t->playFrames(45, 60, false);
  root->run(t);
  h.frames(8);
  EXPECT_EQ(box->position().x, 160);
  lamp->setOpacity(7);
  h.frames(10);
  EXPECT_EQ(lamp->opacity(), 7);  // an ended one writes nothing
}

TEST_F(TimelineTest, TellsItsEndOncePerPlay) {
  RefPtr<Timeline> empty = Timeline::create("t/Empty.csb");
  // A range without length still tells its end, one frame later, and so does an empty timeline.
  // Frames past the written 60 are counted too: 45 to 80 takes 35. Loops, a pause on the last
  // frame and an unknown range tell nothing.
  const struct {
    Timeline* timeline;
    std::function<void()> play;
    int frames;  // until the end; 0: never
  } cases[] = {
      {t.get(), [&] { t->play(false); }, 60},
      {t.get(), [&] { t->playRange("open", false); }, 20},
      {t.get(), [&] { t->playRange("idle", false); }, 20},
      {t.get(), [&] { t->playRange("still", false); }, 1},
      {t.get(), [&] { t->playFrames(45, 80, false); }, 35},
      {t.get(), [&] { t->play(true); }, 0},
      {t.get(), [&] { t->playRange("idle", true); }, 0},
      {t.get(), [&] { t->pauseAt(60); }, 0},
      {t.get(), [&] { t->playRange("nobody", false); }, 0},
      {empty.get(), [&] { empty->play(false); }, 1},
  };
  for (size_t i = 0; i < std::size(cases); ++i) {
    SCOPED_TRACE(i);
    int told = 0, when = 0, now = 0;
    // The callback reads the loop's counter, so "when" is the number of the frame in which the end
    // was told.
    cases[i].timeline->onLast([&] {
      ++told;
      when = now;
    });
    root->run(cases[i].timeline);
    cases[i].play();
    for (now = 1; now <= 200; ++now) h.frames(1);
    EXPECT_EQ(told, cases[i].frames ? 1 : 0);
    EXPECT_EQ(when, cases[i].frames);
    // Brings looping cases to a stand before the same timeline goes into the next case.
    cases[i].timeline->pauseAt(0);
  }
}

TEST_F(TimelineTest, ItsCallbacksMayDoAnything) {
  int ends = 0;
  // Each end starts the next play from inside the callback, and the third removes the very
  // callback that is running. Three plays of 20 frames fill the 60 below.
  t->onLast([&] {
    if (++ends < 3) t->playRange("open", false);
    if (ends == 3) t->onLast(nullptr);
  });
  root->run(t);
  t->playRange("open", false);
  h.frames(60);
  EXPECT_EQ(ends, 3);
  t->playRange("open", false);
  h.frames(60);
  EXPECT_EQ(ends, 3);

  std::string told;
  t->onFrame([&](std::string_view event) { (told += event) += ' '; });
  // 121 frames are two rounds of 60 and one frame of a third. Where a round closes, both "end" and
  // "begin" are told, none swallowed by the wrap.
  t->play(true);
  h.frames(121);
  EXPECT_EQ(told, "begin opened end begin opened end begin ");

  // Holds the tree once the callback has taken it off the stage. That happens at frame 20, so the
  // end at 60 is not reached and the count stays at 3.
  RefPtr<Node> keep(root);
  t->onFrame([&](std::string_view event) {
    if (event == "opened") root->removeFromParent();
  });
  t->onLast([&] { ++ends; });
  t->play(false);
  // Gives up the test's own reference while the node is still running the timeline.
  t = nullptr;
  h.frames(100);
  EXPECT_EQ(ends, 3);
}

TEST_F(TimelineTest, SeveralOnOneNodeAndOneOnSeveral) {
  RefPtr<Timeline> second = Timeline::create("t/Box.csb");
  root->run(t);
  root->run(second);
  EXPECT_EQ(root->runningActions(), 2);
  second->playFrames(0, 60, false);
  h.frames(5);
  // By the check the second timeline stands at frame 15, which would mean 115, and this one at
  // frame 40. The box shows 140, so the one started last has its way.
  t->playFrames(30, 60, false);  // started last
  h.frames(10);
  EXPECT_EQ(box->position().x, 140);

  Node* other = add(Node::create());
  Node* code = Node::create();
  code->setName("box");
  code->setPosition({7, 7});
  other->add(code);
  // Running it on another node moves it there. The old box then follows the second timeline,
  // paused at frame 0, while the new one goes from 7 to 67.
  other->run(t);  // lets go of the first
  second->pauseAt(0);
  t->play(false);
  h.frames(60);
  EXPECT_EQ(box->position().x, 100);
  EXPECT_EQ(code->position().x, 67);
  t->play(false);  // rests where it first was, so nothing drifts
  h.frames(60);
  EXPECT_EQ(code->position().x, 67);
  // A place set by code after a play becomes the new start: 20 + 60 = 80.
  code->setPosition({20, 7});
  t->pauseAt(60);
  EXPECT_EQ(code->position().x, 80);

  root->stopActions();
  root->setPosition({500, 320});  // the game places a loaded tree
  t->playRange("open", false);
  bool next = false;
  // The delay takes 6 frames. The timeline then starts and the sequence goes straight on to the
  // call, while the drop runs on beside it, from above the root's place down to 320.
  root->run(act::seq({act::delay(0.1f), t, act::call([&] { next = true; })}));
  h.frames(6);
  EXPECT_TRUE(next);  // as a step it takes no time
  EXPECT_GT(root->position().y, 400);
  h.frames(20);
  EXPECT_EQ(root->position(), (Vec2{500, 320}));
}

TEST_F(TimelineTest, Effects) {
  put("t/Effects.json",
      R"({"kids": {"a": {}, "b": {}, "c{0-1}": {"at": [0, 10]}}, "timeline": {"frames": 100, "tracks": {
    "a": "pop 0-20, pulse 20-74, fadeout 80-100", "b": "spin", "c{0-1}": "shake 0-20, float 20-100"}}})");
  Node* n = add(loadScene("t/Effects"));
  RefPtr<Timeline> e = Timeline::create("t/Effects");
  n->run(e);
  // Puts the timeline on a frame and hands back the child, so the reads that follow see the pose
  // of that frame.
  const auto at = [&](int frame, const char* name) {
    e->pauseAt(frame);
    return n->child(name);
  };
  EXPECT_FLOAT_EQ(at(0, "a")->scale().x, 0.1f);
  EXPECT_EQ(n->child("a")->opacity(), 0);
  EXPECT_FLOAT_EQ(at(13, "a")->scale().x, 1.2f);
  EXPECT_FLOAT_EQ(at(20, "a")->scale().x, 1);
  // Frame 47 is the middle of 20-74, where the pulse is at its widest.
  EXPECT_FLOAT_EQ(at(47, "a")->scale().x, 1.05f);
  EXPECT_EQ(at(79, "a")->opacity(), 255);  // waits for its range
  EXPECT_EQ(at(100, "a")->opacity(), 0);
  // Without a range the spin takes the whole length: a quarter of 100 frames gives a quarter turn.
  EXPECT_FLOAT_EQ(at(25, "b")->rotation(), 90);
  EXPECT_NE(at(4, "c1")->position().x, 0);
  // The shake ends exactly on the written place. The float then starts from there and is 10 points
  // up at frame 60, the middle of its range.
  EXPECT_EQ(at(20, "c1")->position(), (Vec2{0, 10}));
  EXPECT_EQ(at(60, "c1")->position(), (Vec2{0, 20}));
}

}  // namespace
}  // namespace engine
