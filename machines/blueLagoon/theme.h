#pragma once

// Blue Lagoon: pufferfish are multiplying wilds. Those of the middle reel that lie on a pay are bombs: the win is
// counted without them, then they burst and it jumps to its whole.
#include <vector>

#include "slot/animated/lwf_slot_machine.h"

class RudoDevezuz : public LWFSlotMachine {
 public:
  RudoDevezuz();
  WinSounds getWinSounds() const override;
  using LWFSlotMachine::isAnimationSymbol;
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
  void onSlotBgmStateChangeEvent() override { sound.playFittingMusic(); }

  // ---- pays and bombs: bombs.cpp ----
  void displayPayLine() override;
  bool showPayLine(int index, bool show) override;
  void displayWin() override;
  void runWinCoinAction(float seconds) override;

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
  void countFigure(uint64_t from, uint64_t to, float seconds, engine::ActionPtr then = nullptr);

  std::vector<Bomb> multiWildList_;  // that have still to burst, from the top
  float winTextScale_ = 1;           // as loaded
};
