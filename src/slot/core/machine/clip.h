#pragma once

// Plays what a record names: a timeline, particles.
#include <functional>

#include "engine/nodes/node.h"
#include "slot/core/machine/machine_spec.h"

// Shows the node and plays the clip on it. `ended` is called once: with the last frame, or at once when there is
// nothing to play. A looping clip never ends; call it with null.
void playClip(engine::Node* on, const Clip& clip, std::function<void()> ended = nullptr);
