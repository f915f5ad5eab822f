#pragma once

// A street of jazz: lights at both sides burn while the reels turn and all through a free-spin series, which has music
// of its own. Big wins show the popup that machines share.
#include "slot/core/machine/slot_machine.h"

class RerozIredovu : public SlotMachine {
 public:
  RerozIredovu();

 protected:
  bool initTheme() override;
  void onSpinStart(SlotSpinData& spin) override;
  void afterReels(SlotSpinData& spin, StepChain& chain) override;
  void afterCloseLayout(int kind) override;
};
