#pragma once

// The steps of a frame, shared by the window and the headless loop, and what a game needs before it starts.
#include <memory>

#include "engine/app/app.h"
#include "engine/app/touch.h"

namespace engine {

class Renderer;

class Loop {
 public:
  // Files, store, clock and random numbers first, then launch() and the first scene.
  Loop(App& app, const AppConfig& config, bool headless);
  ~Loop();  // the stage is cleared: the next game starts afresh
  Loop(const Loop&) = delete;
  Loop& operator=(const Loop&) = delete;

  bool launch();
  // One frame: tick, input, advance, drawing, save.
  void tick();
  void advance();
  void save();

  bool ended() const;
  void setOutput(Size pixels);
  void draw(Renderer& r);  // the caller presents
  void key(Key k);
  TouchDispatcher& touch() { return touch_; }

 private:
  App& app_;
  TouchDispatcher touch_;
  bool headless_ = false, ownClock_ = false;
  int64_t frames_ = 0;
  int saveAgain_ = 0;  // frames until a failed save is tried once more
};

// The main thread's queue and clock, for the loop only.
void becomeMainThread();
void setClock(std::shared_ptr<Clock> c);  // null: the system's
void moveClock(int64_t ms);               // on top of what the clock says
void runMainQueue(bool waitWhilePending);
void clearMainQueue();

}  // namespace engine
