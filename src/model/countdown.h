#pragma once

// So many seconds from a moment on. Both come from answers, so neither may be so large that sums run over.
#include <algorithm>
#include <cstdint>

#include "base/times.h"

constexpr int64_t boundedTime(int64_t seconds) {
  constexpr int64_t end = 1'000'000'000'000;  // thirty thousand years
  return std::clamp(seconds, -end, end);
}

class Countdown {
 public:
  Countdown() = default;
  Countdown(int64_t start, int64_t length) : start_(boundedTime(start)), length_(boundedTime(length)) {}

  bool started() const { return start_ > 0; }
  int64_t length() const { return length_; }
  // 0: never started, without length or over. A `now` of 0 is the clock's.
  int64_t left(int64_t now = 0) const {
    if (start_ <= 0 || length_ <= 0) return 0;
    return std::max<int64_t>(0, start_ + length_ - boundedTime(now != 0 ? now : getTimeSec()));
  }

 private:
  int64_t start_ = 0, length_ = 0;
};
