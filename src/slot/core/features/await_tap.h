#pragma once

// Waits for the player before a wheel turns or a bonus begins.
#include <string>

#include "slot/core/features/step_chain.h"

struct TapSpec {
  std::string button{};  // path under the slot layer; when it is missing, nothing is waited for
  float idle = 60;       // seconds until the game goes on by itself; sooner while it spins by itself
  bool stop = true;      // the room's stop button counts as the tap
};

// Seconds until a button that leaves the player no choice is pressed for him.
float tapsItselfAfter(const SlotMachine& machine, float idle = 60);
// The same for one of several, which he may want to think about.
float choosesItselfAfter(const SlotMachine& machine, float idle = 60);

// For `StepChain::until`. `done` follows whichever comes first, once.
void awaitTap(SlotMachine& machine, const TapSpec& spec, Done done);
