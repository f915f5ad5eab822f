#include "slot/core/features/await_tap.h"

#include <algorithm>

#include "engine/widgets/widgets.h"
#include "slot/core/machine/slot_machine.h"

float tapsItselfAfter(const SlotMachine& machine, float idle) {
  return machine.getSlotScene()->isAutoSpin() ? std::min(kAlone, idle) : idle;
}

float choosesItselfAfter(const SlotMachine& machine, float idle) {
  return machine.getSlotScene()->isAutoSpin() ? std::min(kThinking, idle) : idle;
}

void awaitTap(SlotMachine& machine, const TapSpec& spec, Done done) {
  auto* button = dynamic_cast<engine::Widget*>(machine.part(spec.button));
  if (!button) return done();
  engine::Node* waiting = engine::Node::create();  // timer and listener end with it
  machine.add(waiting);
  const Done go = once([waiting, done = std::move(done)] {
    waiting->removeFromParent();
    done();
  });
  button->onClick([go](engine::Widget*) { go(); });
  if (spec.stop) waiting->on(StepEngine::kSpinButtonEvent, [go](engine::Event&) { go(); });
  machine.later(waiting, tapsItselfAfter(machine, spec.idle), go);
}
