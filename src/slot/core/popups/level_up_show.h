#pragma once

// The end of a spin that raised the player's level: the bar in the top fills, then the level-up popup opens.
#include "slot/core/machine/step.h"

class SlotMachine;

void showLevelUp(SlotMachine& machine, Step step, bool fillBar = true);
void takeLevel(SlotMachine& machine, const SlotSpinData& spin);  // level and experience, to the player and the top bar
