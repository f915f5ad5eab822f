#include "slot/core/features/await_tap.h"

#include <algorithm>

#include "engine/widgets/widgets.h"
#include "slot/core/machine/slot_machine.h"

Patience forChoice(float idle) {
  return {.idle = idle, .alone = kThinking};
}

void whenLeftAlone(const SlotMachine& machine, engine::Timers& timers, const std::string& key, const Patience& patience,
                   std::function<void()> f) {
  constexpr double kFrame = 1.0 / 60;
  const auto wait = [&machine, &timers, key, f = std::move(f), alone = patience.alone,
                     passed = -patience.entrance * 1.0, end = patience.idle * 1.0](float elapsed) mutable {
    if (machine.getSlotScene()->isAutoSpin()) end = std::min(end, std::max(passed, 0.0) + alone);
    passed += elapsed;
    if (passed < end + kFrame / 2) return;  // an action may have set it, and then this frame does not count
    timers.cancel(key);
    f();
  };
  timers.every(key, 0, wait);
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
  whenLeftAlone(machine, waiting->timers(), "tap", {.idle = spec.idle}, go);
}
