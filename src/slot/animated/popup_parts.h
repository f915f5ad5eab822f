#pragma once

// How the texts and amounts of a skeleton machine's popups appear. Each takes null for a part that the scene lacks.
#include <cstdint>

#include "engine/anim/action.h"
#include "engine/nodes/node.h"

void showPartAfter(engine::Node* part, float wait);

engine::ActionPtr pulseForever(engine::Node* part, float swell);  // an action that starts it; a beat takes a second

// After `wait` the label shows, counts up from 0 within `seconds`, and pulses.
void countPartUp(engine::Node* label, uint64_t coins, float wait, float seconds, float swell);
