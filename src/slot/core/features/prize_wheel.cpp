#include "slot/core/features/prize_wheel.h"

#include <cmath>

#include "engine/core/log.h"
#include "engine/core/random.h"
#include "slot/core/machine/slot_machine.h"

namespace act = engine::act;

namespace {

constexpr float kFlap = 30;

float withinTurn(float degrees) {
  return degrees - 360 * std::floor(degrees / 360);
}

template <class T>
const T& anyOf(const std::vector<T>& list) {
  return list[engine::rng().range(0, static_cast<int>(list.size()) - 1)];
}

}  // namespace

int PrizeWheel::segmentOf(int value) const {
  std::vector<int> equal;
  for (size_t i = 0; i < spec_.values.size(); ++i)
    if (spec_.values[i] == value) equal.push_back(static_cast<int>(i));
  if (equal.empty()) {
    engine::logf("Wheel \"%s\" has no place for %d", spec_.wheel.c_str(), value);
    return -1;
  }
  return spec_.anyEqual ? anyOf(equal) : equal.front();
}

int PrizeWheel::segment() const {
  const engine::Node* wheel = machine_.part(spec_.wheel);
  if (!wheel || spec_.values.empty()) return -1;
  const float pointed = spec_.needle ? wheel->rotation() : -wheel->rotation();
  const auto index = static_cast<size_t>(withinTurn(pointed - spec_.first + segmentAngle() / 2) / segmentAngle());
  return static_cast<int>(index % spec_.values.size());
}

float PrizeWheel::turnTo(int segment, float from) const {
  const float beside = spec_.jitter * (2 * engine::rng().unit() - 1);
  const float angle = spec_.first + static_cast<float>(segment) * segmentAngle() + beside;
  const float way = (spec_.needle ? angle : -angle) - from;
  const float whole = 360 * static_cast<float>(spec_.turns);
  return spec_.clockwise ? whole + withinTurn(way) : -whole - withinTurn(-way);
}

void PrizeWheel::spinTo(int segment, Stopped stopped) {
  if (segment < 0 || segment >= static_cast<int>(spec_.values.size())) return stopped(-1);
  engine::Node* wheel = machine_.part(spec_.wheel);
  if (!wheel) return stopped(segment);
  wheel->stopActions();
  wheel->setRotation(withinTurn(wheel->rotation()));
  lastTurn_ = turnTo(segment, wheel->rotation());
  const PrizeWheelSpec::Ease ease = spec_.eases.empty() ? PrizeWheelSpec::Ease{} : anyOf(spec_.eases);
  wheel->run(act::seq({act::ease(ease.curve, act::rotateBy(spec_.seconds, lastTurn_), ease.rate),
                       act::call([this, segment, stopped = std::move(stopped)] {
                         machine_.timers().cancel(timer());
                         stopped(segment);
                       })}));
  passing_ = this->segment();
  machine_.timers().every(timer(), 0, [this](float) { watchPointer(); });
}

void PrizeWheel::watchPointer() {
  if (std::exchange(passing_, segment()) == segment()) return;
  if (!spec_.tick.name.empty()) machine_.playSound(spec_.tick);
  engine::Node* pointer = spec_.pointer.empty() ? nullptr : machine_.part(spec_.pointer);
  if (!pointer || pointer->runningActions() > 0) return;
  const float flap = spec_.clockwise ? -kFlap : kFlap;
  pointer->run(act::seq({act::rotateBy(0.1f, flap), act::rotateBy(0.2f, -flap)}));
}

void PrizeWheel::reset() {
  machine_.timers().cancel(timer());
  engine::Node* wheel = machine_.part(spec_.wheel);
  engine::stop(wheel);
  if (wheel) wheel->setRotation(0);
}
