#include "slot/core/features/await_tap.h"

#include <algorithm>

#include "engine/widgets/widgets.h"
#include "slot/core/machine/slot_machine.h"

Patience forChoice(float idle) {
  return {.idle = idle, .alone = kThinking};
}

void whenLeftAlone(const SlotMachine& machine, engine::Timers& timers, const std::string& key, const Patience& patience,
                   std::function<void()> f) {
  constexpr double kHalfFrame = 0.5 / 60;  // an action may have set it, and then this frame does not count
  struct Alone {
    double seconds = 0;  // since AUTO began and the player touched anything
    engine::Listeners touches{};
  };
  const auto alone = std::make_shared<Alone>();
  alone->touches.on(engine::Widget::kReleased, [now = alone.get()](engine::Event&) { now->seconds = 0; });
  const auto wait = [&machine, &timers, key, patience, f = std::move(f), alone,
                     passed = -1.0 * patience.entrance](float elapsed) mutable {
    passed += elapsed;
    alone->seconds = machine.getSlotScene()->isAutoSpin() ? std::min(alone->seconds + elapsed, passed) : 0;
    if (passed < patience.idle + kHalfFrame && alone->seconds < patience.alone + kHalfFrame) return;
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
  button->onClick([go, &machine, sound = spec.sound](engine::Widget*) {
    machine.sound.play(sound);
    go();
  });
  if (spec.stop) waiting->on(StepEngine::kSpinButtonEvent, [go](engine::Event&) { go(); });
  whenLeftAlone(machine, waiting->timers(), "tap", {.idle = spec.idle}, go);
}
