#include "base/spine_effect_layer.h"

#include "engine/scenefile/scenefile.h"

engine::Node* SpineEffectLayer::createParent(const std::string& file) {
  setHolder(engine::loadScene(file));
  return getParent();
}

SpineWrapper* SpineEffectLayer::playSpine(const std::string& skeleton, const std::string& atlas,
                                          const std::string& start, const std::string& loop) {
  SpineWrapper* effect = SpineWrapper::create(skeleton, atlas);
  if (!effect) return nullptr;
  Node* place = getParent() ? getParent()->child("spine") : nullptr;
  if (place) place->add(effect);
  effect->setAnimation(start, false);
  effect->addAnimation(loop, true);
  return effect;
}

engine::ActionPtr SpineEffectLayer::createSpine(const std::string& skeleton, const std::string& atlas) {
  playSpine(skeleton, atlas);
  return engine::act::show();
}

bool SpineEffectLayer::clearSpineEffectNode() {
  if (!getParent()) return false;
  const auto children = getParent()->children();  // a copy: the list may change meanwhile
  for (const engine::RefPtr<Node>& node : children) {
    node->stopActions();
    node->setVisible(false);
    if (node->name() == "spine") node->removeAllChildren();
  }
  return true;
}
