#pragma once

// A wheel that turns and slows down onto the segment that the server has decided. Segments are equal and counted
// clockwise; angles are degrees, clockwise.
#include <functional>
#include <string>
#include <vector>

#include "engine/anim/action.h"
#include "slot/core/machine/machine_spec.h"

class SlotMachine;

struct PrizeWheelSpec {
  struct Ease {
    engine::Curve curve = engine::Curve::QuartOut;
    float rate = 0;  // 0: the curve's usual one. Curve::In with 1: even speed
  };
  std::string wheel{};        // path of the node that turns, under the slot layer
  std::vector<int> values{};  // by segment
  float first = 0;            // from the pointer to the middle of segment 0, before the wheel has turned
  int turns = 2;              // whole ones, besides the way to the segment
  float seconds = 8.5f;
  bool clockwise = true;
  std::vector<Ease> eases{Ease{}};  // one is drawn for each spin
  float jitter = 0;                 // it stops up to so far beside the segment's middle
  bool anyEqual = true;             // one of the segments with the value; false: the first
  bool needle = false;              // `wheel` is a needle over segments that stand still
  std::string pointer{};            // flaps at each passing segment
  SoundRow tick{};                  // and sounds
};

class PrizeWheel {
 public:
  using Stopped = std::function<void(int segment)>;
  PrizeWheel(SlotMachine& machine, PrizeWheelSpec spec) : machine_(machine), spec_(std::move(spec)) {}

  // From where it stands. A value or segment that it lacks: -1 at once. Without its node: the segment at once.
  void spin(int value, Stopped stopped) { spinTo(segmentOf(value), std::move(stopped)); }
  void spinTo(int segment, Stopped stopped);
  void reset();  // stands at rotation 0; a running spin never reports

  int segmentOf(int value) const;               // drawn anew at each call; -1: none
  int segment() const;                          // now at the pointer
  float lastTurn() const { return lastTurn_; }  // for what turns along with it

 private:
  float turnTo(int segment, float from) const;
  void watchPointer();
  float segmentAngle() const { return 360.0f / static_cast<float>(spec_.values.size()); }
  std::string timer() const { return "wheel " + spec_.wheel; }

  SlotMachine& machine_;
  const PrizeWheelSpec spec_;
  float lastTurn_ = 0;
  int passing_ = -1;
};
