#pragma once

// Scene files and sounds of the achievement event. Names count from the event's own folder.
#include <string>

#include "ui/node_list.h"

namespace achievement {

std::string sceneFile(const std::string& name);
// Loads the file and finds its nodes. Null: the file or a needed node is missing.
engine::Node* build(const std::string& name, std::initializer_list<NodeSlot> nodes);
void remove(engine::Weak<engine::Node>& layer);  // and forgets it
void playSound(const std::string& name);

}  // namespace achievement
