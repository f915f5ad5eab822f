#include "slot/animated/popup_parts.h"

#include "ui/number_action.h"

namespace act = engine::act;

void showPartAfter(engine::Node* part, float wait) {
  engine::stop(part);
  engine::setVisible(part, false);
  engine::run(part, act::seq({act::delay(wait), act::show()}));
}

engine::ActionPtr pulseForever(engine::Node* part, float swell) {
  return act::call([part, swell] {
    engine::run(part, act::forever(act::seq({act::scaleTo(0.5f, swell), act::scaleTo(0.5f, 1)})));
  });
}

void countPartUp(engine::Node* label, uint64_t coins, float wait, float seconds, float swell) {
  if (!label) return;
  label->stopActions();
  label->setScale(1);
  engine::setText(label, "0");
  label->run(
      act::seq({act::delay(wait), act::show(), NumberAction::create(0, coins, seconds), pulseForever(label, swell)}));
}
