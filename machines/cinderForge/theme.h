#pragma once

// Cinder Forge: three reels with blanks between their symbols. Scatters win only on a line, and tease only while they
// can.
#include "slot/animated/lwf_slot_machine.h"

class GreatFire : public LWFSlotMachine {
 public:
  GreatFire();

 protected:
  bool initTheme() override;
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  void displayPayLine() override;
  void playScatterSound(int reel) override;
  bool isWinCoinOverTotalBet() const override;
  void afterCloseLayout(int kind) override;

 private:
  bool isValidateScatter(int reel) const;  // one of its scatters lies on a line with those before it
};
