#pragma once

// Switches the particle systems of a scene. Null and nodes of other kinds are left alone.
#include "engine/nodes/node.h"

void runParticles(engine::Node* node, bool on);            // shown and restarted, or stopped and hidden
void runParticlesIn(const engine::Node* parent, bool on);  // those among its children
