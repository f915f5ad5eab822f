// Movements, frame by frame.
#include <SDL.h>

#include "engine/anim/action.h"
#include "engine/gfx/picture.h"
#include "headless_fixture.h"

namespace engine {
namespace {

class ActionsTest : public HeadlessTest {
 protected:
  Node* node = add(Node::create());
  // Frames until the action's end is reached.
  int passes(const ActionPtr& a, int most = 1000) {
    bool ended = false;
    node->run(act::seq({a, act::call([&] { ended = true; })}));
    for (int n = 1; n <= most; ++n) {
      h.frames(1);
      if (ended) return n;
    }
    return -1;
  }
};

TEST_F(ActionsTest, EndOnTheFrameTheyAreWrittenFor) {
  const struct {
    ActionPtr action;
    int frames;
  } cases[] = {
      {act::delay(0), 1},
      {act::delay(0.016666668f), 1},
      {act::delay(0.083333336f), 5},
      {act::delay(0.1f), 6},
      {act::delay(0.75f), 45},
      {act::delay(-1), 1},
      {act::seq({}), 1},
      {act::seq({nullptr, act::delay(0.1f), nullptr, act::delay(0.2f)}), 18},
      {act::repeat(act::delay(0.025f), 40), 60},  // what a step leaves over goes to the next
      {act::repeat(act::seq({act::delay(0.01f), act::call([] {})}), 300), 180},
      {act::together({act::delay(0.1f), act::delay(0.25f), act::seq({})}), 15},
      {act::seq({act::together({act::delay(0.025f), act::delay(0.01f)}), act::delay(0.025f)}), 3},
      {act::ease(Curve::BackOut, act::seq({act::delay(0.1f), act::delay(0.1f)})), 12},
      {act::repeat(act::delay(1), 0), 1},
  };
  for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(passes(cases[i].action), cases[i].frames) << "case " << i;
}

TEST_F(ActionsTest, LongLoopsKeepTime) {
  int rounds = 0;
  node->run(act::forever(act::seq({act::delay(0.12f), act::call([&] { ++rounds; })})));
  h.frames(60 * 120 + 1);
  EXPECT_EQ(rounds, 1000);
}

TEST_F(ActionsTest, BeginWithTheNextPass) {
  std::string log;
  node->timers().once("t", kStep, [&](float) { node->run(act::call([&] { log += "timer's "; })); });
  node->run(act::call([&] {
    node->run(act::call([&] { log += "action's "; }));
    log += "first ";
  }));
  EXPECT_EQ(log, "");
  h.frames(1);
  EXPECT_EQ(log, "first timer's ");
  h.frames(1);
  EXPECT_EQ(log, "first timer's action's ");
}

TEST_F(ActionsTest, MovesReadTheirStartAtTheirTurnAndAddUp) {
  node->setPosition({10, 0});
  node->run(act::seq({act::delay(0.1f), act::moveBy(0.1f, {0.3f, 0.7f})}));
  h.frames(3);
  node->setPosition({20, 5});
  h.frames(9);
  EXPECT_EQ(node->position(), (Vec2{20 + 0.3f, 5 + 0.7f}));

  node->setPosition({0, 0});
  node->run(act::moveBy(0.2f, {100, 0}));
  node->run(act::moveBy(0.1f, {0, 50}));
  node->run(act::moveBy(0.2f, {10, 0}));
  h.frames(12);
  EXPECT_NEAR(node->position().x, 110, 1e-3);
  EXPECT_NEAR(node->position().y, 50, 1e-3);

  node->run(act::moveTo(0.1f, {1, 1}));
  node->run(act::moveTo(0.1f, {2, 2}));  // the one started last wins
  h.frames(6);
  EXPECT_EQ(node->position(), (Vec2{2, 2}));
}

TEST_F(ActionsTest, StoppingFromWithinEndsTheRestButNotWhatFollows) {
  std::string log;
  node->run(act::seq({act::delay(0.1f), act::call([&] {
                        log += "a";
                        node->stopActions();
                        node->run(act::seq({act::delay(0.1f), act::call([&] { log += "c"; })}));
                      }),
                      act::call([&] { log += "b"; })}));
  node->run(act::moveTo(1, {60, 0}));
  h.frames(30);
  EXPECT_EQ(log, "ac");
  EXPECT_NEAR(node->position().x, 5, 1.01f);  // stays where it was
  EXPECT_EQ(node->runningActions(), 0);
}

// Counts what its owner is told.
class Told : public Interval {
 public:
  static RefPtr<Told> create(float s) { return makeOwned<Told>(s); }
  bool init(float s) { return Interval::init(s); }
  ActionPtr clone() const override { return create(seconds()); }
  std::function<void(float)> onUpdate;
  std::function<void()> onStop;
  int stops = 0, ends = 0;

 protected:
  void update(float t) override {
    EXPECT_GT(t, 0);
    if (t == 1) ++ends;
    if (onUpdate) onUpdate(t);
  }
  void stop() override {
    EXPECT_NE(target(), nullptr);
    ++stops;
    if (onStop) onStop();
  }
};

TEST_F(ActionsTest, IntervalsStopExactlyOnce) {
  const auto wrap = [](int how, const ActionPtr& a) {
    if (how == 1) return act::seq({act::delay(0), a, act::delay(1)});
    if (how == 2) return act::together({act::delay(1), a});
    if (how == 3) return act::ease(Curve::SineIn, a);
    if (how == 4) return act::ease(Curve::SineIn, act::seq({a, act::delay(0.01f)}));
    return a;
  };
  for (int how = 0; how <= 4; ++how) {
    SCOPED_TRACE(how);
    const auto ended = Told::create(0.1f), cut = Told::create(0.1f), cutInside = Told::create(0.1f),
               cutAtLast = Told::create(0.1f), cutInStop = Told::create(0.1f), removed = Told::create(0.1f);
    node->run(wrap(how, ended));
    h.frames(20);
    node->stopActions();
    EXPECT_EQ(ended->stops, 1);
    EXPECT_EQ(ended->ends, 1);
    EXPECT_EQ(ended->target(), nullptr);

    node->run(wrap(how, cut));
    h.frames(2);
    node->stopActions();
    EXPECT_EQ(cut->stops, 1);
    EXPECT_EQ(cut->ends, 0);

    cutInside->onUpdate = [&](float) { node->stopActions(); };
    cutAtLast->onUpdate = [&](float t) {
      if (t == 1) node->stopActions();
    };
    cutInStop->onStop = [&] { node->stopActions(); };
    for (Told* t : {cutInside.get(), cutAtLast.get(), cutInStop.get()}) {
      node->run(wrap(how, t));
      h.frames(20);
      EXPECT_EQ(t->stops, 1);
    }

    Node* other = add(Node::create());
    other->run(wrap(how, removed));
    h.frames(2);
    other->removeFromParent();
    h.frames(20);
    EXPECT_EQ(removed->stops, 0);
    EXPECT_EQ(removed->target(), nullptr);
  }
  EXPECT_FALSE(Told::create(-1));
  EXPECT_FALSE(Told::create(NAN));
}

TEST_F(ActionsTest, ForeverWithoutDurationMakesOneRoundAFrame) {
  int rounds = 0;
  node->run(act::forever(act::call([&] { ++rounds; })));
  node->run(act::forever(act::forever(act::seq({}))));
  h.frames(7);
  EXPECT_EQ(rounds, 7);
}

TEST_F(ActionsTest, CallbacksMayDoAnything) {
  std::string log;
  const auto say = [&](const char* s) { return act::call([&log, s] { log += s; }); };
  Node* gone = add(Node::create());
  gone->run(act::seq({act::call([gone] { gone->removeFromParent(); }), say("never ")}));
  gone->run(say("nor this "));
  Node* swept = add(Node::create());
  Node* sweeper = Node::create();
  scene()->add(sweeper);
  swept->run(act::seq({say("swept "), act::delay(0), say("still ")}));
  sweeper->run(act::call([&] { scene()->removeAllChildren(); }));
  swept->run(act::delay(5));
  Node* late = add(Node::create());
  late->run(say("late "));
  // Running the same object again starts it anew.
  RefPtr<Node> self = Node::create();
  ActionPtr again;
  int left = 3;
  again = act::seq({act::call([&] {
                      if (--left > 0) self->run(again);
                    }),
                    act::delay(0.1f), say("again ")});
  h.frames(1);
  EXPECT_EQ(log, "swept still ");
  EXPECT_TRUE(scene()->children().empty());

  add(self.get());
  self->run(again);
  h.frames(12);
  EXPECT_EQ(log, "swept still again ");
  self->run(act::call([] { stage().replace(Scene::create()); }));
  self->run(act::seq({act::delay(2 * kStep), say("never ")}));
  h.frames(3);
  EXPECT_EQ(log, "swept still again ");
  self->stopActions();
}

TEST_F(ActionsTest, WorkGivenOffStageWaits) {
  RefPtr<Node> waiting = Node::create();
  int told = 0;
  waiting->run(act::seq({act::delay(0.1f), act::call([&] { ++told; })}));
  h.frames(20);
  node->run(act::call([&] { scene()->add(waiting.get()); }));  // entering in a pass counts from the next one
  h.frames(6);
  EXPECT_EQ(told, 0);
  waiting->pause();
  h.frames(5);
  waiting->resume();
  h.frames(1);
  EXPECT_EQ(told, 1);
  RefPtr<Node> never = Node::create();
  never->run(act::delay(1));
  never = nullptr;  // leaves nothing behind
  h.frames(1);
}

TEST_F(ActionsTest, CurvesSwingAndChainsOnThemRepeatNothing) {
  float farthest = 0;
  const auto watch = act::forever(act::call([&] { farthest = std::max(farthest, node->position().x); }));
  node->run(act::ease(Curve::BackOut, act::moveTo(0.5f, {100, 0})));
  node->run(watch);
  h.frames(31);
  EXPECT_GT(farthest, 105);
  EXPECT_EQ(node->position().x, 100);

  std::string log;
  const auto say = [&](const char* s) { return act::call([&log, s] { log += s; }); };
  node->run(act::ease(Curve::BackInOut, act::seq({say("a"), act::delay(0.3f), say("b"), act::delay(0.3f), say("c")})));
  h.frames(35);
  EXPECT_EQ(log.substr(0, 2), "ab");
  h.frames(2);
  EXPECT_EQ(log, "abc");

  for (int c = 0; c <= static_cast<int>(Curve::BounceOut); ++c) {
    const Curve curve = static_cast<Curve>(c);
    EXPECT_NEAR(bend(curve, 1e-6f), 0, 0.002f) << c;
    EXPECT_NEAR(bend(curve, 1 - 1e-6f), 1, 0.002f) << c;
  }
}

TEST_F(ActionsTest, BlinkLeavesWhatItFound) {
  node->setVisible(false);
  node->run(act::blink(0.5f, 3));
  h.frames(9);
  EXPECT_TRUE(node->visible());
  node->stopActions();
  EXPECT_FALSE(node->visible());
  node->run(act::blink(0.5f, 3));
  h.frames(30);
  EXPECT_FALSE(node->visible());
}

TEST_F(ActionsTest, AnimationsShowEachPictureEquallyLong) {
  const auto dots = Texture::fromSurface("dots", SDL_CreateRGBSurfaceWithFormat(0, 4, 4, 32, SDL_PIXELFORMAT_RGBA32));
  std::vector<RefPtr<SpriteFrame>> pictures;
  for (int i = 0; i < 3; ++i) pictures.push_back(SpriteFrame::create(dots.get(), {0, 0, 1, 1}, std::to_string(i)));
  RefPtr<Animation> a = Animation::create(pictures, 2.0f / 60, 2);
  const auto shown = [&](const ActionPtr& run, int frames) {
    Sprite* s = add(Sprite::create());
    s->run(run);
    std::string seen;
    for (int i = 0; i < frames; ++i) {
      h.frames(1);
      seen += s->frame() ? s->frame()->name() : "-";
    }
    return seen;
  };
  EXPECT_EQ(shown(act::animate(a.get()), 14), "00112200112222");
  const ActionPtr made = act::animateBack(a.get());
  a->setSecondsPerFrame(1.0f / 60);  // read when it starts
  EXPECT_EQ(shown(made, 7), "2102100");
  EXPECT_EQ(act::animate(nullptr).get(), nullptr);
  EXPECT_EQ(passes(act::animate(Animation::create({}, 1))), 1);
}

}  // namespace
}  // namespace engine
