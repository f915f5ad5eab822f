#pragma once

// Waits for the player before a wheel turns or a bonus begins.
#include <string>

#include "engine/core/timers.h"
#include "slot/core/features/step_chain.h"
#include "slot/core/machine/machine_spec.h"
#include "ui/popup_layer.h"

struct TapSpec {
  std::string button{};  // path under the slot layer; when it is missing, nothing is waited for
  float idle = 60;       // seconds until the game goes on by itself; sooner while it spins by itself
  bool stop = true;      // the room's stop button counts as the tap
  SoundRow sound{};      // of the button, when it is touched
};

// For `StepChain::until`. `done` follows whichever comes first, once.
void awaitTap(SlotMachine& machine, const TapSpec& spec, Done done);

// Seconds that the game waits for a player who does nothing.
struct Patience {
  float idle = 60;
  float alone = kAlone;  // at most, while the machine spins by itself and he touches nothing
  float entrance = 0;    // first, while he cannot do anything yet
};
Patience forChoice(float idle = 60);  // he may want to think about it

// Then does it for him, once. Cancelled like any other timer.
void whenLeftAlone(const SlotMachine& machine, engine::Timers& timers, const std::string& key, const Patience& patience,
                   std::function<void()> f);
