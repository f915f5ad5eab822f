#pragma once

// Blue Lagoon: pufferfish are multiplying wilds. Those of the middle reel that lie on a pay are bombs: the win is
// counted without them, then they burst and it jumps to its whole.
#include <vector>

#include "slot/animated/multiplier_machine.h"

class RudoDevezuz : public MultiplierMachine {
 public:
  RudoDevezuz();
  WinSounds getWinSounds() const override;
  using MultiplierMachine::isAnimationSymbol;
  bool isAnimationSymbol(int reel, int row, int id) const override;

 protected:
  // ---- reels, series, popups: theme.cpp ----
  bool initTheme() override;
  ReelView* createReelView(int reel, engine::Size size) override;
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  void onSpinStart(SlotSpinData& spin) override;
  void playScatterSound(int reel) override;
  void setFreeSpinBackground(bool free) override;
  bool isWinCoinOverTotalBet() const override;
  void afterCloseLayout(int kind) override;

  // ---- pays and bombs: bombs.cpp ----
  void displayPayLine() override;
  bool showPayLine(int index, bool show) override;
  void displayWin() override;

 private:
  static constexpr int kReels = 5;
  struct Bomb {
    int cell = 0;
    int factor = 0;
  };

  void setBackgroundAnimation(bool free);
  void fadeShadow(bool on);
  void checkMultiWild();
  void playMultiWildBomb();
  void stopMultiWildBomb();

  std::vector<Bomb> multiWildList_;  // that have still to burst, from the top
  float winTextScale_ = 1;           // as loaded
};
