#pragma once

// Starting and ending small effects.
#include <string>

#include "engine/anim/action.h"
#include "engine/nodes/node.h"

engine::ActionPtr animate(const std::string& name);  // plays a loaded animation once; null when the machine lacks it
void putAway(engine::Node* node);                    // stops its clip and hides it
