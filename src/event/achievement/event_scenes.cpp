#include "event/achievement/event_scenes.h"

#include "base/sound_manager.h"
#include "engine/scenefile/scenefile.h"

namespace achievement {

std::string sceneFile(const std::string& name) {
  return "event/xmas/" + name + ".csb";
}

engine::Node* build(const std::string& name, std::initializer_list<NodeSlot> nodes) {
  engine::Node* root = engine::loadScene(sceneFile(name));
  return root && findNodes(root, name, nodes) ? root : nullptr;
}

void remove(engine::Weak<engine::Node>& layer) {
  if (engine::Node* node = std::exchange(layer, nullptr).get()) node->removeFromParent();
}

void playSound(const std::string& name) {
  SoundManager::getInstance()->playEffectSound("event/xmas/sounds/" + name + ".mp3", false, 1);
}

}  // namespace achievement
