#pragma once

// A balcony in a rose garden. After the reels have stopped, flocks of doves may turn cells wild; flocks that settle on
// the same symbol one after the other carry a rising multiplier.
#include <vector>

#include "slot/core/machine/slot_machine.h"

struct RomeoJulietDoveTransInfo {  // one flock
  int cell = 0, symbol = 0;        // its main cell, and what has landed there
  std::vector<int> extraCells{};
};

class RomeoJuliet : public SlotMachine {
 public:
  RomeoJuliet();
  WinSounds getWinSounds() const override;

 protected:
  bool initTheme() override;
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  void onSpinStart(SlotSpinData& spin) override;
  void playScatterSound(int reel) override;
  void afterReels(SlotSpinData& spin, StepChain& chain) override;
  void displayWinPopup() override;
  void beforeEnd(SlotSpinData& spin, StepChain& chain) override;
  void setFreeSpinBackground(bool free) override;

 private:
  bool isExistingDoveTransWild();  // reads the flocks of the result
  void showFlock(const RomeoJulietDoveTransInfo& flock, int combo, float delay);
  void releaseDove(engine::Node& symbol, float delay);

  std::vector<RomeoJulietDoveTransInfo> doveTransInfos_;  // by rising symbol
};
