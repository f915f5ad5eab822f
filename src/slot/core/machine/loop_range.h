#pragma once

// For timelines that hold several named animations.
#include <string>

#include "engine/scenefile/scenefile.h"
#include "slot/core/machine/slot_machine.h"

// Stops what the node does and loops one animation of the machine's file on it. A missing file leaves the node still.
inline void loopRange(SlotMachine& machine, engine::Node& on, const std::string& file, const char* range) {
  on.stopActions();
  engine::Timeline* clip = machine.art.createActionTimeline(file);
  if (!clip) return;
  on.run(clip);
  clip->playRange(range, true);
}
