// The order of a frame, the main thread's queue, the clock, and games that follow each other in one process.
#include <SDL_image.h>

#include <chrono>
#include <cstring>
#include <thread>

#include "engine/anim/action.h"
#include "engine/core/event.h"
#include "engine/headless_fixture.h"
#include "engine/io/store.h"
#include "engine/widgets/widgets.h"

namespace engine {
namespace {

using std::chrono::steady_clock;
using Log = std::vector<std::string>;

struct Logged : Ref {  // writes when it dies
  bool init(Log* l) {
    log = l;
    return true;
  }
  ~Logged() override {
    if (log) log->push_back("pool");
  }
  Log* log = nullptr;
};

using Frames = HeadlessTest;

// The five steps are armed in an order other than the expected one, so the log shows the order of
// the frame itself and not that of the calls.
TEST_F(Frames, StepsComeInOrderAndNothingActsInTheCallThatStartsIt) {
  Log log;
  Node* n = add(Node::create());
  // Nobody holds this object, so its "pool" entry marks the moment in the frame when unheld
  // objects are let go.
  make<Logged>(&log);
  RefPtr<Scene> next = Scene::create();
  next->setOnEnter([&] { log.push_back("scene"); });
  stage().replace(next.get());
  n->run(act::call([&] { log.push_back("action"); }));
  // With a delay of 0 the timer is due in the very next frame, though not within this call.
  n->timers().once("t", 0, [&](float) { log.push_back("timer"); });
  onMain([&] { log.push_back("queue"); });
  EXPECT_EQ(log, Log{});
  h.frames(1);
  EXPECT_EQ(log, (Log{"queue", "timer", "action", "pool", "scene"}));
}

TEST_F(Frames, QueueRunsInOrderAndWhatItQueuesWaits) {
  Log log;
  onMain([&] {
    log.push_back("a");
    // Queued while the queue is being worked off, so "c" has to wait for a later frame. If it ran
    // at once, a function that queues itself again would never let the frame end.
    onMain([&] { log.push_back("c"); });
  });
  // Joining before the frame puts "b" behind "a" for certain. The function is queued on one thread
  // and must run on another.
  std::thread([&] { onMain([&] { log.push_back(isMainThread() ? "b" : "wrong thread"); }); }).join();
  h.frames(1);
  EXPECT_EQ(log, (Log{"a", "b"}));
  h.frames(2);
  EXPECT_EQ(log, (Log{"a", "b", "c"}));
}

TEST_F(Frames, ClockGoesOneStepAFrame) {
  const int64_t start = nowMs();
  h.frames(61);
  // 61 steps of 1/60 second are 1016.67 ms, cut to 1016. Steps rounded to 16 or 17 whole
  // milliseconds would give 976 or 1037.
  EXPECT_EQ(nowMs() - start, 1016);
  h.skip(90.5f);
  EXPECT_EQ(nowMs() - start, 1016 + 90500);
}

TEST_F(Frames, AnOpenExchangeHoldsFramesBackForItsAnswer) {
  bool answered = false;
  // Nothing is sent here: that this object exists is enough to count as an open exchange.
  auto open = std::make_unique<Pending>();
  std::thread server([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(40));
    onMain([&] { answered = true; });
  });
  // A second of game time: the answer must come in, not be outrun.
  EXPECT_TRUE(h.until([&] { return answered; }, 60));
  server.join();
  // With the exchange closed, frames need not wait any more: 600 of them are ten seconds of game
  // time and must pass in under five real ones.
  open = nullptr;
  const auto start = steady_clock::now();
  h.frames(600);
  EXPECT_LT(steady_clock::now() - start, std::chrono::seconds(5));
}

TEST_F(Frames, PictureHasTheDesignsSizeAndItsOriginBelow) {
  Layout* box = add(Layout::create());
  box->setSize({100, 50});
  box->setPosition({200, 0});
  box->setFill({255, 0, 0, 255});
  const std::string file = folder.path() + "shot.png";
  ASSERT_TRUE(h.shot(file));
  SDL_Surface* loaded = IMG_Load(file.c_str());
  ASSERT_NE(loaded, nullptr);
  // One known format lets a pixel be compared as a single number, 0xAARRGGBB.
  SDL_Surface* s = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_ARGB8888, 0);
  const auto pixel = [s](int x, int y) {
    uint32_t p = 0;
    // Rows are pitch bytes apart, which may be more than four times the width.
    std::memcpy(&p, static_cast<const char*>(s->pixels) + y * s->pitch + x * 4, 4);
    return p;
  };
  EXPECT_EQ(s->w, 1334);
  EXPECT_EQ(s->h, 750);
  // The box covers heights 0 to 50 from the bottom. Picture rows count from the top, so row 725 is
  // height 25 and lies inside it, while row 25 is bare ground.
  EXPECT_EQ(pixel(250, 725), 0xffff0000);
  EXPECT_EQ(pixel(250, 25), 0xff000000);
  SDL_FreeSurface(s);
  SDL_FreeSurface(loaded);
  EXPECT_FALSE(h.shot(folder.path() + "no/such/folder.png"));
}

TEST(Games, StartCleanOneAfterTheOther) {
  Listeners service;  // lives as long as the program
  Timers serviceTimers;
  int heard = 0, ticks = 0;
  service.on("ping", [&](Event&) { ++heard; });
  RefPtr<Node> kept;
  for (int game = 1; game <= 2; ++game) {
    TestFolder folder;
    EmptySceneApp app;
    AppConfig config;
    config.writable = folder.path();
    Headless h(app, config);
    ASSERT_TRUE(h.launched());
    ASSERT_NE(stage().running(), nullptr);
    EXPECT_TRUE(stage().running()->children().empty());
    EXPECT_EQ(store().getText("name"), "");
    store().setText("name", "guest");
    h.frames(3);
    raise("ping");
    // The service's listener adds one per game. The node kept from the first game would add 100,
    // and the function queued at its end 1000.
    EXPECT_EQ(heard, game);
    EXPECT_EQ(ticks, 0) << "a timer of the game before";
    serviceTimers.every("tick", 0.1f, [&](float) { ++ticks; });
    // Neither a node that somebody keeps nor a late function reaches the next game.
    EXPECT_EQ(kept ? kept->runningActions() : 0, 0);
    kept = Node::create();
    kept->on("ping", [&](Event&) { heard += 100; });
    kept->run(act::forever(act::delay(1)));
    stage().running()->add(kept.get());
    // No frame follows in this game, so the function is still waiting when h is destroyed at the
    // end of the loop body.
    onMain([&] { heard += 1000; });
  }
  // The Timers object outlives both games, but what was set in it ends with the game.
  EXPECT_FALSE(serviceTimers.has("tick"));
  EXPECT_EQ(stage().running(), nullptr);
}

struct RefusingApp : App {
  bool launch() override { return false; }
};

TEST(Games, RefusedLaunchIsTold) {
  TestFolder folder;
  AppConfig config;
  config.writable = folder.path();
  RefusingApp app;
  const Headless h(app, config);
  EXPECT_FALSE(h.launched());
  EXPECT_EQ(stage().running(), nullptr);
}

}  // namespace
}  // namespace engine
