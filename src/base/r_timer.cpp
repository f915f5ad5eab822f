#include "base/r_timer.h"

#include <algorithm>
#include <utility>

#include "engine/app/app.h"

int RTimer::sTimerIndex = 0;
std::map<std::string, engine::RefPtr<RTimer>> RTimer::sTimers;

engine::RefPtr<RTimer> RTimer::create() {
  auto timer = engine::makeOwned<RTimer>();
  if (timer) sTimers[timer->name_] = timer;
  return timer;
}

bool RTimer::init() {
  name_ = "TIMER_NAME_PREFIX_" + std::to_string(sTimerIndex++);
  return true;
}

bool RTimer::schedule(const engine::RefPtr<RTimerTask>& task, float delay, float period) {
  if (!task || delay < 0 || period < 0) return false;
  dispose();
  task_ = task;
  const float first = std::max(delay, engine::kStep);  // 0 would mean one period
  timers_.every(
      name_, period, [this](float elapsed) { update(elapsed); }, first);
  return true;
}

void RTimer::update(float elapsed) {
  const engine::RefPtr<RTimer> self(this);  // the task may cancel this timer
  const engine::RefPtr<RTimerTask> task = task_;
  if (task) task->run(elapsed);
}

void RTimer::dispose() {
  timers_.cancelAll();
  task_ = nullptr;
}

void RTimer::cancel() {
  const engine::RefPtr<RTimer> self(this);
  dispose();
  std::erase_if(sTimers, [this](const auto& entry) { return entry.second == this; });
}

void RTimer::destroyTimer() {
  for (const auto& [name, timer] : std::exchange(sTimers, {})) timer->dispose();
}
