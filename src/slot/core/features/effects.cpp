#include "slot/core/features/effects.h"

#include "slot/core/machine/clip.h"

engine::ActionPtr animate(const std::string& name) {
  return engine::act::animate(engine::animations().get(name));
}

void putAway(engine::Node* node) {
  stopClip(node);
  engine::setVisible(node, false);
}
