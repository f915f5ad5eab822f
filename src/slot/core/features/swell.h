#pragma once

// Titles and figures that swell and settle.
#include <vector>

#include "engine/anim/action.h"
#include "engine/nodes/node.h"
#include "slot/core/machine/machine_spec.h"

engine::ActionPtr swell(const std::vector<Beat>& beats);

// The node appears tiny after `wait` seconds and swells; by default as the title of a big win does.
void swellIn(engine::Node* node, float wait = 0,
             const std::vector<Beat>& beats = {{1.4f, 0.15f}, {1.5f, 0.15f}, {1, 0.2f}});

// The gentler swell of the words of a notice.
void swellInNotice(engine::Node* node, float wait);
