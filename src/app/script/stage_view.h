#pragma once

// What a player sees on the running stage, by name: for play scripts.
#include <string>
#include <string_view>
#include <vector>

#include "engine/nodes/node.h"
#include "ui/in_front.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace play {

// The front-most visible node of that name, or of a path "a/b"; null when there is none.
engine::Node* seen(std::string_view path);
std::string textOf(const engine::Node* n);    // of a label, or of the first label below it
std::string describe(const engine::Node* n);  // text, place, size and state in one line
std::vector<std::string> namesOnStage();      // of all that is visible, front to back

template <class Scene>
Scene* running() {  // null: another scene runs
  return dynamic_cast<Scene*>(SceneResource::getInstance()->getCurrentScene());
}
template <class Scene>
bool runs() {
  return running<Scene>() != nullptr;
}

}  // namespace play
