// Skeletons and movies stand in for artwork: names, lengths and order are what the game relies on.
#include "engine/anim/skeleton.h"

#include "engine/anim/movie.h"
#include "headless_fixture.h"

namespace engine {
namespace {

using SkeletonTest = HeadlessTest;

// The steps count in frames of a sixtieth of a second: start lasts 0.5 s or 30 frames, loop 0.1 s
// or 6. An animation is written either as an object with its seconds or as the bare number.
TEST_F(SkeletonTest, PlaysOneAfterTheOther) {
  put("s/vault.skel", R"({"size": [320, 240], "anims": {"start": {"s": 0.5, "fx": "pop"}, "loop": 0.1},
                          "skins": {"gold": {"tint": "#ffd040"}}})");
  put("s/vault.atlas", "{}");
  // Both files have to exist, although the atlas is empty here.
  EXPECT_EQ(SkeletonData::load("s/vault.skel", "s/none.atlas"), nullptr);
  EXPECT_EQ(SkeletonData::load("s/none.skel", "s/vault.atlas"), nullptr);
  const RefPtr<SkeletonData> data = SkeletonData::load("s/vault.skel", "s/vault.atlas");
  ASSERT_TRUE(data);
  EXPECT_FLOAT_EQ(data->seconds("start"), 0.5f);
  EXPECT_EQ(data->seconds("nothing"), 0);

  Skeleton* s = add(Skeleton::create(data.get()));
  EXPECT_EQ(s->size(), (Size{320, 240}));
  s->play("start", false);
  // An unknown name in the queue is passed over, so loop follows directly on start.
  s->queue("nothing", true);
  s->queue("loop", true);
  h.frames(29);
  EXPECT_EQ(s->current(), "start");
  // A new skin must not start the animation over: one frame later the 30 are full and loop begins.
  s->setSkin("gold");
  h.frames(1);
  EXPECT_EQ(s->current(), "loop");
  // Three frames and two make five of the six in loop's round; start, queued meanwhile, has to
  // wait for the sixth.
  h.frames(3);
  s->queue("start", false);
  h.frames(2);
  EXPECT_EQ(s->current(), "loop");  // to the end of its round
  h.frames(1);
  EXPECT_EQ(s->current(), "start");
  EXPECT_TRUE(h.shot(folder.path() + "shot.png"));

  // The reference keeps the skeleton alive outside the scene. Its time stands still there: 60
  // frames are twice the length of start, which is nevertheless unfinished when it returns.
  const RefPtr<Node> keep(s);
  s->removeFromParent();
  h.frames(60);
  add(keep.get());
  EXPECT_EQ(s->current(), "start");
  h.frames(30);
  EXPECT_EQ(s->current(), "");
  s->play("nothing", true);
  EXPECT_EQ(s->current(), "");

  put("s/any.json", "{}");
  // With no animations listed, any name gets a second; a file that lists some answers 0 for
  // others.
  EXPECT_EQ(SkeletonData::load("s/any.json", "s/vault.atlas")->seconds("whatever"), 1);
}

TEST_F(SkeletonTest, MoviesHangFromTheirPlace) {
  put("m/win.lwf", R"({"size": [200, 100], "frames": 90, "fx": "float"})");
  EXPECT_EQ(Movie::create("m/none.lwf"), nullptr);
  Movie* m = add(Movie::create("m/win.lwf"));
  ASSERT_NE(m, nullptr);
  m->setPosition({-100, 50});
  // The position is the upper left corner: 100 high from y = 50 down gives -50.
  EXPECT_EQ(m->worldBox(), (Rect{-100, -50, 200, 100}));
  // 90 frames last 3 s, so 30 a second is the usual rate; at 60 it is half the time.
  EXPECT_FLOAT_EQ(m->seconds(), 3);
  m->setFrameRate(60);
  EXPECT_FLOAT_EQ(m->seconds(), 1.5f);
  m->play();
  // This runs well past the 90 frames of the movie, and a picture must still come out.
  h.frames(200);
  EXPECT_TRUE(h.shot(folder.path() + "shot.png"));
}

TEST_F(SkeletonTest, PartsFollowOneAnimationAtATime) {
  put("s/parts.json", R"({"kids": {"body": {"at": [10, 20]}, "spark{0-1}": {}}})");
  // One text serves as skeleton and movie, so both must move alike. The track for "gone" names no
  // part and has to do no harm.
  const std::string file = R"({"scene": "s/parts", "anims": {
      "start": {"s": 0.5, "tracks": {"body": {"x": [[0, 0], [30, 60]]}, "gone": "pop"}},
      "loop": {"s": 1, "tracks": {"spark*": {"y": [[0, 0], [60, 60]], "stagger": 20}}}}})";
  put("s/owl.skel", file);
  put("s/owl.lwf", file);
  put("s/owl.atlas", "{}");
  Skeleton* skeleton = add(Skeleton::create(SkeletonData::load("s/owl.skel", "s/owl.atlas")));
  Movie* movie = add(Movie::create("s/owl.lwf"));
  skeleton->play("start", false);
  skeleton->queue("loop", true);
  movie->play();
  EXPECT_FLOAT_EQ(movie->seconds(), 0.5f);
  const auto expect = [&](const char* part, Vec2 at) {
    for (const Node* node : {skeleton->part(part), movie->part(part)}) {
      EXPECT_NEAR(node->position().x, at.x, 0.1) << part;
      EXPECT_NEAR(node->position().y, at.y, 0.1) << part;
    }
  };
  h.frames(15);
  // Tracks add to the place in the scene file: halfway through, x is 10 + 30 = 40.
  expect("body", {40, 20});
  h.frames(25);
  // Frame 40 is 10 into loop, which has no track for body. spark0 is at 10; spark1 runs 20 behind,
  // at -10, which in a round of 60 is 50.
  expect("body", {10, 20});  // back at rest
  expect("spark0", {0, 10});
  expect("spark1", {0, 50});  // still in the round before
}

}  // namespace
}  // namespace engine
