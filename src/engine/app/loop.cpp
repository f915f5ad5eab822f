// One frame after the other, and a clean start and end around them.
#include "engine/app/loop.h"

#include <random>

#include "engine/anim/action.h"
#include "engine/app/stage.h"
#include "engine/core/random.h"
#include "engine/io/audio.h"
#include "engine/io/files.h"
#include "engine/io/http.h"
#include "engine/io/store.h"
#include "engine/nodes/node_work.h"
#include "engine/widgets/widgets.h"

namespace engine {
namespace {

// Stands still; the loop moves the time on by one step a frame.
struct FrameClock : Clock {
  int64_t start = nowMs();
  int64_t ms() const override { return start; }
};

}  // namespace

Loop::Loop(App& app, const AppConfig& config, bool headless)
    : app_(app), headless_(headless), ownClock_(headless && !config.clock) {
  becomeMainThread();
  setClock(ownClock_ ? std::make_shared<FrameClock>() : config.clock);
  files().reset(config.assets, config.writable);
  store().open(files().writable() + "settings.json");
  rng().seed(config.seed != 0 ? config.seed : std::random_device{}());
  audio().setHeadless(headless);
  stage().setDesign({1334, 750});
  setOutput(config.window);
}

Loop::~Loop() {
  stage().clear();
  actionRunner().clear();
  Timers::cancelEverywhere();
  httpStop();
  clearMainQueue();
  while (Ref::drainPool()) {
  }
  audio().stopAll();
  store().flush();
  setClock(nullptr);
}

bool Loop::launch() {
  if (!app_.launch()) return false;
  stage().switchNow();
  return true;
}

void Loop::tick() {
  ++frames_;
  if (ownClock_) moveClock(frames_ * 1000 / 60 - (frames_ - 1) * 1000 / 60);
  audio().step(kStep);
}

void Loop::advance() {
  runMainQueue(headless_);
  Timers::stepAll();
  actionRunner().step(kStep);
  Ref::drainPool();
  stage().switchNow();
}

void Loop::save() {
  if (--saveAgain_ > 0) return;
  // Turned by hand it has time to wait for the disk: what a frame has changed stands there at its end.
  saveAgain_ = (headless_ ? store().flush() : store().save()) ? 0 : 60;
}

bool Loop::ended() const {
  return stage().ended_;
}

void Loop::setOutput(Size pixels) {
  stage().frame_ = pixels;
}

void Loop::draw(Renderer& r) {
  r.begin(stage().design(), stage().frame());
  stage().draw(r);
  r.end();
}

// The first press of the back key only ends the writing, as it puts a keyboard on the screen away.
void Loop::key(Key k) {
  if (k == Key::Back && TextField::endWriting()) return;
  raise(kKeyEvent, k);
}

}  // namespace engine
