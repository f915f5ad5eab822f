#pragma once

// Movements that a scene file describes, such as a shining ring or a beckoning hand.
#include <string_view>

#include "engine/nodes/node.h"

void loopTimeline(engine::Node* node, std::string_view sceneFile);  // without end; a missing file moves nothing
