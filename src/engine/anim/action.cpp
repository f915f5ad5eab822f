// Intervals and frame animations.
#include "engine/anim/action.h"

#include <algorithm>
#include <cmath>

#include "engine/gfx/picture.h"

namespace engine {

namespace {
// Written lengths are rounded: a step that is this close to its end has ended. What it ends too early or too late is
// handed on, so that chains keep their total.
constexpr double kActionSlack = 1e-4;
constexpr float kBeforeEnd = 0.9999999f;
}  // namespace

bool Interval::init(float seconds) {
  if (!(seconds >= 0) || !std::isfinite(seconds)) return false;
  seconds_ = seconds;
  return true;
}

void Interval::begin(Node* n) {
  Action::begin(n);
  elapsed_ = 0;
  started_ = false;
  open_ = true;
}

bool Interval::step(double& time) {
  const unsigned turn = turn_;
  if (!started_) {
    started_ = true;
    start();
    if (turn_ != turn) return true;
  }
  elapsed_ += time;
  const double over = elapsed_ - seconds_;
  if (over < -kActionSlack && seconds_ > 0) {
    time = 0;
    if (elapsed_ > kActionSlack) update(std::min(static_cast<float>(elapsed_ / seconds_), kBeforeEnd));
    return false;
  }
  update(1);
  if (turn_ != turn) return true;
  time = over;
  open_ = false;
  stop();
  return true;
}

void Interval::halt() {
  if (!open_) return;
  open_ = false;
  stop();
}

Animation* Animation::create(std::vector<RefPtr<SpriteFrame>> frames, float secondsPerFrame, int loops) {
  Animation* a = new Animation;  // its first reference ends with this frame
  a->frames_ = std::move(frames);
  std::erase_if(a->frames_, [](const RefPtr<SpriteFrame>& f) { return !f; });
  a->secondsPerFrame_ = secondsPerFrame;
  a->loops_ = loops;
  a->autorelease();
  return a;
}

AnimationCache& animations() {
  static AnimationCache* cache = new AnimationCache;  // never destroyed: pictures outlive the device otherwise
  return *cache;
}

void AnimationCache::add(std::string name, Animation* a) {
  if (a) all_.insert_or_assign(std::move(name), a);
}

Animation* AnimationCache::get(std::string_view name) const {
  const auto it = all_.find(name);
  return it == all_.end() ? nullptr : it->second.get();
}

void AnimationCache::remove(std::string_view name) {
  const auto it = all_.find(name);
  if (it != all_.end()) all_.erase(it);
}

}  // namespace engine
