/*
 * Does the sums for content that follows a touch and then glides to rest along one axis. Nothing
 * is moved here: the views pass in the current place and set the one they get back. A pull begins
 * with takes and is measured by frame once a frame. After it ends, its speed can feed runOut, and
 * step is then called until the glide is off. Both classes can be shifted while they run, without
 * a jump.
 */
#include "engine/widgets/pull.h"

#include <algorithm>
#include <cmath>

#include "engine/app/app.h"

namespace engine {

namespace {
constexpr float kSlack = 10;      // points a touch may move before it pulls
constexpr float kRunOut = 24;     // frames of full speed that the run-out is long
constexpr float kSlowest = 0.8f;  // points a frame that still run out
}  // namespace

bool Pull::takes(int touchId, float moved, float place, bool atOnce) {
  if (on_) return touchId == touchId_;
  if (!atOnce && std::abs(moved) < kSlack - 0.01f) return false;
  on_ = true;
  touchId_ = touchId;
  // The slack has the sign of the movement and is taken off again in place(), so the content
  // starts without a jump: after 12 points it has moved by 2.
  slack_ = atOnce ? 0 : std::copysign(kSlack, moved);
  from_ = before_ = place;
  speed_ = 0;
  return true;
}

void Pull::shift(float by) {
  from_ += by;
  before_ += by;
}

void Pull::frame(float place) {
  // The mean of the old speed and the latest way, so that a single uneven frame does not decide
  // the run-out.
  speed_ = std::lerp(speed_, place - before_, 0.5f);
  before_ = place;
}

float softLimit(float place, float low, float high, float view) {
  const float inside = std::clamp(place, low, high), over = std::abs(place - inside);
  // The excess nears half the view but does not reach it. In a view of 300, pulling 100 too far
  // moves the content 37.5 past the limit.
  return inside + std::copysign(view / 2 * over / (over + view), place - inside);
}

void Glide::start(float from, float to, float seconds, bool slowDown) {
  *this = {};
  on_ = true;
  slowDown_ = slowDown;
  from_ = from;
  to_ = to;
  length_ = seconds;
}

void Glide::runOut(float from, float speed, float low, float high) {
  const float inside = std::clamp(from, low, high), to = std::clamp(from + speed * kRunOut, low, high);
  // Content beyond a limit returns to it, whatever the speed.
  if (inside != from) return start(from, inside, 0.25f, true);
  if (std::abs(speed) < kSlowest || to == from) return stop();
  // The curve in step starts at three times its mean speed, hence the 3. At 10 points a frame, 240
  // points take 72 frames. A way cut to 120 by a limit takes 36 and starts just as fast.
  start(from, to, 3 * (to - from) / speed * kStep, true);  // begins with just this speed
}

float Glide::step(float dt) {
  time_ += dt;
  if (time_ >= length_ - 0.0001f) {
    on_ = false;
    return to_;
  }
  const float t = time_ / length_, rest = 1 - t;
  return std::lerp(from_, to_, slowDown_ ? 1 - rest * rest * rest : t);
}

void Glide::shift(float by) {
  from_ += by;
  to_ += by;
}

}  // namespace engine
