#pragma once

// The right to end one display step of a spin. Copy it into every closure that may end the step: only the first to call
// `done` moves the spin on, and none does once the machine shows another spin or another step.
#include <cstdint>

#include "engine/core/ref.h"

class SlotSpinData;
class StepEngine;

class Step {
 public:
  Step();  // ends nothing
  Step(StepEngine* machine, SlotSpinData* spin, uint64_t number);
  Step(const Step&);
  Step& operator=(const Step&);
  ~Step();

  SlotSpinData* operator->() const { return spin_.get(); }  // the spin the step was made for; kept alive
  SlotSpinData* spin() const { return spin_.get(); }
  bool valid() const;        // the machine is still in this very step
  bool done() const;         // on to the machine's next state. False: already ended, or the spin has gone
  bool go(int state) const;  // on to a given state

 private:
  engine::Weak<StepEngine> machine_;
  engine::RefPtr<SlotSpinData> spin_;
  uint64_t number_ = 0;
};
