#include "slot/core/features/swell.h"

namespace act = engine::act;

engine::ActionPtr swell(const std::vector<Beat>& beats) {
  std::vector<engine::ActionPtr> steps;
  for (const Beat& beat : beats) steps.push_back(act::scaleTo(beat.seconds, beat.scale));
  return act::seq(std::move(steps));
}

void swellIn(engine::Node* node, float wait, const std::vector<Beat>& beats) {
  if (!node) return;
  node->stopActions();
  node->setVisible(wait == 0);
  node->setScale(0.1f);
  node->run(act::seq({act::delay(wait), act::show(), swell(beats)}));
}

void swellInNotice(engine::Node* node, float wait) {
  swellIn(node, wait, {{1.2f, 0.1f}, {1.3f, 0.25f}, {1, 0.15f}});
}
