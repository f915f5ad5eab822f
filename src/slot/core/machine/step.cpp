#include "slot/core/machine/step.h"

#include "slot/core/machine/step_engine.h"
#include "slot/core/model/slot_spin_data.h"

Step::Step() = default;
Step::Step(StepEngine* machine, SlotSpinData* spin, uint64_t number)
    : machine_(machine), spin_(spin), number_(number) {}
Step::Step(const Step&) = default;
Step& Step::operator=(const Step&) = default;
Step::~Step() = default;

bool Step::valid() const {
  const StepEngine* machine = machine_.get();
  return machine && spin_ && machine->spin_ == spin_ && machine->number_ == number_;
}

bool Step::done() const {
  return valid() && machine_->setNextState();
}

bool Step::go(int state) const {
  if (!valid()) return false;
  machine_->enter(spin_.get(), state);
  return true;
}
