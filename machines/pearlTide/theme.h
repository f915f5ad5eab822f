#pragma once

// Pearl Tide: golden pearls are wilds that multiply their lines. The plain win is counted first, then each pearl shows
// its factor and adds its part.
#include <cstdint>
#include <vector>

#include "slot/animated/multiplier_machine.h"

class OceansGift : public MultiplierMachine {
 public:
  OceansGift();

  using MultiplierMachine::isAnimationSymbol;
  bool isAnimationSymbol(int reel, int row, int id) const override;

 protected:
  bool initTheme() override;
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  void displayReelStopAnimation(int reel, int stopped) override;
  void playScatterSound(int reel) override;
  void setFreeSpinBackground(bool free) override;
  void afterCloseLayout(int kind) override;

  void displayPayLine() override;
  void displayWin() override;

 private:
  static constexpr int kReels = 5, kRows = 3, kGoldWild = 4096, kScatter = 8192;

  struct GoldWild {  // one that adds to the win
    int cell = 0, multiplier = 0;
    std::vector<int> lines{};
    uint64_t extra = 0;
  };

  void setBackgroundAnimation(bool free);
  void checkGoldWild(const SlotSpinData& spin);
  bool isGoldWildWait(int reel, int row) const;
  void playGoldWildPaylineAni(const GoldWild& wild, uint64_t from, uint64_t to, StepChain& chain);
  void openGoldWild(const GoldWild& wild);

  std::vector<GoldWild> goldWilds_;  // by reel, top first
  engine::Color goldLines_{};
};
