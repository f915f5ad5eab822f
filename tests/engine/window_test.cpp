// The real loop on SDL's dummy screen: input, minimising, pace and end.
#include <SDL.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "engine/headless_fixture.h"
#include "tests/paths.h"

namespace engine {
namespace {

using std::chrono::steady_clock;

void press(Uint32 type, int x, int y, Uint8 clicks = 1) {
  SDL_Event e{};
  e.type = type;
  e.button.button = SDL_BUTTON_LEFT;
  e.button.clicks = clicks;
  e.button.x = x;
  e.button.y = y;
  SDL_PushEvent(&e);
}

void windowEvent(Uint8 what) {
  SDL_Event e{};
  e.type = SDL_WINDOWEVENT;
  e.window.event = what;
  SDL_PushEvent(&e);
}

void escape() {
  SDL_Event e{};
  e.type = SDL_KEYUP;
  e.key.keysym.sym = SDLK_ESCAPE;
  SDL_PushEvent(&e);
}

struct WindowApp : App {
  bool launch() override {
    Scene* scene = Scene::create();
    TouchListener l;
    l.began = [this](const TouchInfo& t) {
      touched.push_back(t.pos);
      return true;
    };
    l.ended = l.cancelled = [this](const TouchInfo& t) { touched.push_back(t.pos); };
    scene->listenTouch(l);
    scene->onKey([this](Key k) { back += k == Key::Back; });
    scene->timers().every("script", 0, [this](float) { script(++frame); });
    return stage().run(scene);
  }
  void script(int n) {
    if (n == 6) begin = steady_clock::now();
    if (n == 2) press(SDL_MOUSEBUTTONDOWN, 200, 100);
    if (n == 3) press(SDL_MOUSEBUTTONUP, 400, 300);
    if (n == 4) escape();
    if (n == 5) {
      windowEvent(SDL_WINDOWEVENT_MINIMIZED);
      press(SDL_MOUSEBUTTONDOWN, 1, 1);  // nobody can press a minimised window
      windowEvent(SDL_WINDOWEVENT_RESTORED);
    }
    if (n == 36) took = steady_clock::now() - begin;
    if (n == 36) stage().end();
  }
  void background() override { states += "b" + std::to_string(frame); }
  void foreground() override { states += "f" + std::to_string(frame); }

  std::vector<Vec2> touched;
  std::string states;
  int frame = 0, back = 0;
  steady_clock::time_point begin;
  steady_clock::duration took{};
};

int runIn(Size window, App& app) {
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  TestFolder folder;
  AppConfig config;
  config.assets = assetsDir();
  config.writable = folder.path();
  config.window = window;
  return run(app, config);
}

TEST(Window, PlaysAndEnds) {
  WindowApp app;
  EXPECT_EQ(runIn({667, 575}, app), 0);  // half the design, with bars of 100 above and below
  ASSERT_EQ(app.touched.size(), 2u);
  EXPECT_NEAR(app.touched[0].x, 400, 0.01);
  EXPECT_NEAR(app.touched[0].y, 750, 0.01);
  EXPECT_NEAR(app.touched[1].x, 800, 0.01);
  EXPECT_NEAR(app.touched[1].y, 350, 0.01);
  EXPECT_EQ(app.back, 1);
  EXPECT_EQ(app.states, "b5f5");
  EXPECT_GE(app.took, std::chrono::milliseconds(450)) << "30 frames at 60 a second";
}

struct SlowPicture : Node {
  void draw(Renderer&, const Affine&, float) override {
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    if (++drawn == 10) stage().end();
  }
  int drawn = 0;
};

struct SlowApp : App {
  bool launch() override {
    Scene* scene = Scene::create();
    scene->add(make<SlowPicture>());
    scene->timers().every("count", 0, [this](float) { ++frames; });
    return stage().run(scene);
  }
  int frames = 0;
};

TEST(Window, ASlowComputerKeepsTheGamesTime) {
  SlowApp app;
  EXPECT_EQ(runIn({667, 575}, app), 0);
  EXPECT_GE(app.frames, 48) << "ten pictures in a second";
}

// A sheet over the scene closes at a touch.
struct SheetApp : App {
  bool launch() override {
    Scene* scene = Scene::create();
    scene->listenTouch({.began = [this](const TouchInfo&) { return ++behind > 0; }});
    Node* sheet = Node::create();
    sheet->listenTouch({.began = [](const TouchInfo&) { return true; },
                        .ended = [sheet](const TouchInfo&) { sheet->removeFromParent(); },
                        .swallow = true});
    scene->add(sheet);
    scene->timers().every("script", 0, [this](float) {
      const int click = ++frame / 2;
      if (click > 3) return stage().end();
      if (click > 0) press(frame % 2 == 0 ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP, 200, 100, click);
      if (frame == 5) before = behind;
    });
    return stage().run(scene);
  }
  int frame = 0, behind = 0, before = -1;
};

TEST(Window, ADoubleClickTouchesNothingBehindWhatItCloses) {
  SheetApp app;
  EXPECT_EQ(runIn({1334, 750}, app), 0);
  EXPECT_EQ(app.before, 0);
  EXPECT_EQ(app.behind, 1) << "the third click is one of its own";
}

struct SizeApp : App {
  bool launch() override {
    size = stage().frame();
    stage().run(Scene::create());
    stage().end();
    return true;
  }
  Size size{};
};

TEST(Window, FitsIntoASmallScreenInItsOwnShape) {
  SizeApp app;
  EXPECT_EQ(runIn({2668, 1500}, app), 0);  // SDL's dummy screen has 1024 by 768
  EXPECT_LE(app.size.w, 1024);
  EXPECT_NEAR(app.size.w / app.size.h, 1334.0f / 750, 0.01);
}

}  // namespace
}  // namespace engine
