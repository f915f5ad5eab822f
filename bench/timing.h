#pragma once

// The stopwatch of the measuring programs.
#include <chrono>
#include <functional>

// Seconds for one call, measured over as many as fill a fiftieth of a second.
inline double timed(const std::function<void()>& f) {
  using Clock = std::chrono::steady_clock;
  for (int calls = 1;; calls *= 2) {
    const auto start = Clock::now();
    for (int i = 0; i < calls; ++i) f();
    const double seconds = std::chrono::duration<double>(Clock::now() - start).count();
    if (seconds > 0.02) return seconds / calls;
  }
}
