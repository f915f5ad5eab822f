#pragma once

// A repeating timer outside the scene graph, registered under a name of its own until it is cancelled. Main thread.
// Kept for others: the game itself makes none.
#include <map>
#include <string>

#include "engine/core/ref.h"
#include "engine/core/timers.h"

class RTimerTask : public engine::Ref {
 public:
  virtual void run(float elapsed) = 0;
};

class RTimer : public engine::Ref {
 public:
  static engine::RefPtr<RTimer> create();
  bool init();  // takes the next free name
  const std::string& name() const { return name_; }
  bool scheduled() const { return static_cast<bool>(task_); }

  // First call after `delay` seconds, then one every `period`. Replaces the earlier run. False: no task, a negative
  // time.
  bool schedule(const engine::RefPtr<RTimerTask>& task, float delay, float period);
  void update(float elapsed);
  void dispose();              // ends the run, forgets the task
  void cancel();               // and leaves the registry
  static void destroyTimer();  // all timers

 private:
  static int sTimerIndex;
  static std::map<std::string, engine::RefPtr<RTimer>> sTimers;

  std::string name_;
  engine::RefPtr<RTimerTask> task_;
  engine::Timers timers_;
};
