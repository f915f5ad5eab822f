#include "slot/core/features/light_wheel.h"

#include <algorithm>

#include "engine/core/log.h"
#include "slot/core/features/numbered.h"
#include "slot/core/machine/slot_machine.h"

void LightWheel::spin(int value, Stopped stopped, Stepped stepped) {
  for (int segment = 0; segment < static_cast<int>(spec_.values.size()); ++segment)
    if (spec_.values[segment] == value && !skipped(segment))
      return spinTo(segment, std::move(stopped), std::move(stepped));
  engine::logf("Wheel \"%s\" has no place for %d", timer().c_str(), value);
  stopped(-1);
}

void LightWheel::spinTo(int segment, Stopped stopped, Stepped stepped) {
  int place = 0;
  while (place < size() && segmentAt(place) != segment) ++place;
  if (place == size() || skipped(segment)) return stopped(-1);
  target_ = spec_.turns * size() + place;
  step_ = wait_ = 0;
  stopped_ = std::move(stopped);
  stepped_ = std::move(stepped);
  machine_.timers().every(timer(), spec_.tick, [this](float) { nextWheel(); });
}

void LightWheel::nextWheel() {
  if (wait_-- > 0) return;
  if (lit_ >= 0 && !skipped(lit_)) show(lit_, false);
  lit_ = segmentAt(step_);
  show(lit_, true);
  if (stepped_) stepped_(step_, target_ - step_);
  const SoundRow& sound = step_ == target_ ? spec_.stop : spec_.step;
  if (!sound.name.empty()) machine_.playSound(sound);
  if (step_ == target_) {
    machine_.timers().cancel(timer());
    won_.push_back(lit_);
    return std::exchange(stopped_, nullptr)(lit_);
  }
  ++step_;
  while (skipped(segmentAt(step_))) ++step_;  // the target is never among them
  wait_ = std::max(0, spec_.slow - (target_ - step_));
}

void LightWheel::showWon(bool on) {
  for (const int segment : won_) show(segment, on);
}

void LightWheel::reset() {
  machine_.timers().cancel(timer());
  for (int place = 0; place < size(); ++place) show(segmentAt(place), false);
  won_.clear();
  lit_ = -1;
}

engine::Node* LightWheel::light(int segment) const {
  return spec_.lights.empty() ? nullptr : machine_.part(numbered(spec_.lights.front(), segment));
}

bool LightWheel::skipped(int segment) const {
  return spec_.skipWon && std::ranges::count(won_, segment) > 0;
}

void LightWheel::show(int segment, bool on) {
  for (const std::string& path : spec_.lights) engine::setVisible(machine_.part(numbered(path, segment)), on);
}
