#pragma once

// A light that runs round fixed segments and slows down onto the one that the server has decided.
#include <functional>
#include <string>
#include <vector>

#include "engine/nodes/node.h"
#include "slot/core/machine/machine_spec.h"

class SlotMachine;

struct LightWheelSpec {
  std::vector<std::string> lights{};  // paths under the slot layer that show together; "%d" is the segment, from 0
  std::vector<int> values{};          // by segment
  std::vector<int> order{};           // the segments as the light passes them; empty: 0, 1, 2 …
  int turns = 2;
  float tick = 0.1f;    // seconds a step
  int slow = 10;        // a step waits slow - (steps left after it) ticks more
  bool skipWon = true;  // won segments stay lit and are jumped over, until `reset`
  SoundRow step{}, stop{};
};

class LightWheel {
 public:
  using Stopped = std::function<void(int segment)>;
  using Stepped = std::function<void(int step, int left)>;  // at each light, the last one too: for sounds of its own
  LightWheel(SlotMachine& machine, LightWheelSpec spec) : machine_(machine), spec_(std::move(spec)) {}

  // Always from the first place. An unknown value, or none left of it: -1 at once.
  void spin(int value, Stopped stopped, Stepped stepped = nullptr);
  void spinTo(int segment, Stopped stopped, Stepped stepped = nullptr);
  void showWon(bool on);  // their lights; the wheel remembers them either way
  void reset();           // dark, and nothing won; a running spin never reports

  const std::vector<int>& won() const { return won_; }  // segments, in the order won
  engine::Node* light(int segment) const;               // the first of its lights, or null

 private:
  void nextWheel();
  int size() const { return static_cast<int>(spec_.order.empty() ? spec_.values.size() : spec_.order.size()); }
  int segmentAt(int step) const { return spec_.order.empty() ? step % size() : spec_.order[step % size()]; }
  bool skipped(int segment) const;
  void show(int segment, bool on);
  std::string timer() const { return "light " + (spec_.lights.empty() ? "" : spec_.lights.front()); }

  SlotMachine& machine_;
  const LightWheelSpec spec_;
  std::vector<int> won_;
  int step_ = 0, target_ = 0, wait_ = 0, lit_ = -1;
  Stopped stopped_;
  Stepped stepped_;
};
