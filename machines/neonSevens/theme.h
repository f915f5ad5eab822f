#pragma once

// Neon Sevens: three reels of tall neon signs with blanks between them. A promising middle line teases the last reel.
#include "slot/animated/spine_slot_machine.h"

class Vazeded7 : public SpineSlotMachine {
 public:
  Vazeded7();
  using SpineSlotMachine::isAnimationSymbol;
  bool isAnimationSymbol(int reel, int row, int id) const override;

  // ---- kept for others: the game itself calls none of these ----
  int getMystery() const { return mysterySymbol_; }

 protected:
  bool initTheme() override;
  ReelView* createReelView(int reel, engine::Size size) override;
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  int getDrawSymbol(int id, int reel, int row) const override;
  void setFreeSpinBackground(bool free) override;
  void displayExtraFreeSpinLayer() override;
  void afterCloseLayout(int kind) override;

 private:
  void setBackgroundAnimation(const std::string& skin);

  int mysterySymbol_ = 0;  // what the mystery cells of this spin show
};
