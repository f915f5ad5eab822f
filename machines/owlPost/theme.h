#pragma once

// Owl Post: three reels of tall symbols with blanks between them. Every letter of a spin holds the same symbol.
#include "slot/animated/spine_slot_machine.h"

class VidOravaZuzuze : public SpineSlotMachine {
 public:
  VidOravaZuzuze();
  using SpineSlotMachine::isAnimationSymbol;
  bool isAnimationSymbol(int reel, int row, int id) const override;

  // ---- kept for others: the game itself calls none of these ----
  int GetMystery() const { return mysterySymbol_; }

 protected:
  bool initTheme() override;
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  void checkPaySound() override;
  int getDrawSymbol(int id, int reel, int row) const override;
  void playReelStopSound(int reel) override;

 private:
  int mysterySymbol_ = 0;  // 0: the answer names none
};
