// When timers call, and what they may do to themselves meanwhile.
#include "engine/headless_fixture.h"

namespace engine {
namespace {

using Calls = std::vector<int>;  // the frames in which a timer called

// Times are in seconds. A first of 0 means that the first wait is a whole interval, and calls of 0
// means no end.
struct TimerCase {
  const char* name;
  float interval, first;
  int calls, frames;
  Calls expected;
};

class TimerTimes : public HeadlessTest, public ::testing::WithParamInterface<TimerCase> {};

TEST_P(TimerTimes, AreKept) {
  const TimerCase& c = GetParam();
  Timers timers;
  Calls called;
  int frame = 0, last = 0;
  timers.every(
      "t", c.interval,
      [&](float elapsed) {
        called.push_back(frame);
        // A callback is told the time since its previous call, or since the start for the first
        // one, at 60 frames a second.
        EXPECT_NEAR(elapsed, static_cast<float>(frame - last) / 60, 1e-4);
        last = frame;
      },
      c.first, c.calls);
  for (frame = 1; frame <= c.frames; ++frame) h.frames(1);
  EXPECT_EQ(called, c.expected);
  // A counted timer is gone after its last call, so its key is free again.
  EXPECT_EQ(timers.has("t"), c.calls == Timers::kForever);
}

// 0.08 s is 4.8 frames, so calls fall due at 4.8, 9.6, 14.4, 19.2 and 24 and come in the first
// frame that reaches them. The remainder is carried over, which is why the last gap is 4 frames
// and not 5. Intervals written a hair above a whole number of frames must not slip to the next
// one.
INSTANTIATE_TEST_SUITE_P(All, TimerTimes,
                         ::testing::Values(TimerCase{"EachFrame", 0, 0, 0, 4, {1, 2, 3, 4}},
                                           TimerCase{"OneFrameWritten", 0.016666668f, 0, 0, 3, {1, 2, 3}},
                                           TimerCase{"FiveFramesWritten", 0.083333336f, 0, 0, 12, {5, 10}},
                                           TimerCase{"FirstApart", 0.1f, 0.05f, 0, 16, {3, 9, 15}},
                                           TimerCase{"Counted", 0.05f, 0, 2, 12, {3, 6}},
                                           TimerCase{"AverageRate", 0.08f, 0, 0, 24, {5, 10, 15, 20, 24}},
                                           TimerCase{"OnceAFrameAtMost", 0.001f, 0, 0, 3, {1, 2, 3}},
                                           TimerCase{"NoNumber", std::stof("nan"), 0, 1, 3, {1}}),
                         [](const auto& i) { return i.param.name; });

using TimersTest = HeadlessTest;

TEST_F(TimersTest, LongRunsDoNotDrift) {
  Timers timers;
  int calls = 0;
  timers.every("t", 0.08f, [&](float) { ++calls; });
  // 48000 frames are 800 s, and 800 / 0.08 is 10000. An error carried along with each call would
  // show here.
  h.frames(60 * 800);
  EXPECT_EQ(calls, 10000);
}

TEST_F(TimersTest, MayReplaceAndCancelWithinTheirCall) {
  Timers timers;
  std::vector<std::string> log;
  // Timers call in the order they were started. This one is already off the list during its call,
  // hence "first", and it cancels "victim" before its turn in the same frame.
  timers.once("again", 0, [&](float) {
    log.push_back(timers.has("again") ? "still there" : "first");
    timers.once("again", 0, [&](float) { log.push_back("second"); });
    timers.cancel("victim");
  });
  timers.every("victim", 0, [&](float) { log.push_back("victim"); });
  // Cancels itself while running, then reads what it captured, so the function has to outlive its
  // own cancelling. "last" is started after the sweep and survives it.
  timers.every("self", 0, [&, held = std::make_shared<int>(7)](float) {
    timers.cancelAll();  // takes the new "again" with it
    log.push_back("self " + std::to_string(*held));
    timers.once("last", 0, [&](float) { log.push_back("last"); });
  });
  h.frames(4);
  EXPECT_EQ(log, (std::vector<std::string>{"first", "self 7", "last"}));
}

TEST_F(TimersTest, KeysBelongToOneObject) {
  Timers a, b;
  int one = 0, two = 0;
  a.every("key", 0, [&](float) { one += 100; });
  // Starting a key again replaces the earlier timer, or the count would include 100.
  a.every("key", 0, [&](float) { ++one; });
  b.every("key", 0, [&](float) { ++two; });
  h.frames(1);
  a.cancel("key");
  a.cancel("unknown");
  h.frames(1);
  EXPECT_EQ(one, 1);
  EXPECT_EQ(two, 2);
}

TEST_F(TimersTest, OfANodeRunOnStageOnly) {
  const RefPtr<Node> n = Node::create();
  int calls = 0;
  const auto start = [&] { n->timers().once("t", 0.05f, [&](float) { ++calls; }); };
  start();
  h.frames(10);
  scene()->add(n.get());  // the time counts from here
  // Two frames here and one after the pause make the 3 frames of 0.05 s. The 10 frames off the
  // stage and the 10 paused ones do not count.
  h.frames(2);
  n->pause();
  h.frames(10);
  EXPECT_EQ(calls, 0);
  n->resume();
  h.frames(1);
  EXPECT_EQ(calls, 1);
  start();
  n->removeFromParent();
  scene()->add(n.get());
  h.frames(10);
  EXPECT_EQ(calls, 1) << "removal ends timers";
}

TEST_F(TimersTest, WhatTheyHoldGoesWithThem) {
  Timers timers;
  const auto held = std::make_shared<int>();
  timers.every("t", 0, [held](float) {});
  timers.cancel("t");
  // The callback is destroyed by the cancel itself, not at some later frame.
  EXPECT_EQ(held.use_count(), 1);
}

}  // namespace
}  // namespace engine
