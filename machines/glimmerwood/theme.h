#pragma once

// A hollow tree with fireflies. Wilds multiply the lines they help to win, and such a win is counted up in stages, one
// for each of them.
#include <cstdint>
#include <vector>

#include "slot/core/machine/slot_machine.h"

struct FairyForestMultiplyPayInfo {  // one stage of the count
  int symbol = -1, position = -1;    // the wild and its cell; the lead stage has none
  uint64_t pay = 0;                  // the win shown once it is reached
};

class FairyForest : public SlotMachine {
 public:
  FairyForest();
  float getCoinAnimationDuration() const override;
  WinSounds getWinSounds() const override;
  void forceStopCoinAction() override;

 protected:
  bool initTheme() override;
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  void onSpinStart(SlotSpinData& spin) override;
  void decorateSymbol(engine::Sprite& sprite, int id, int reel, int row) override;
  bool isAnimationSymbol(int reel, int id) const override;
  engine::ActionPtr getSymbolAction(int id, int reel, When when) override;
  void playScatterSound(int reel) override;
  void afterReels(SlotSpinData& spin, StepChain& chain) override;
  void onPayShown(const PayData& pay, bool firstPass) override;
  void displayWin() override;
  void runWinCoinAction(float seconds) override;
  void displayWinPopup() override;
  void setFreeSpinCount(int count) override;
  void setFreeSpinBackground(bool free) override;
  void popupEnters(Popup popup, const PopupSpec& spec, engine::Node& layer) override;
  void afterCloseLayout(int kind) override;
  void beforeEnd(SlotSpinData& spin, StepChain& chain) override;

 private:
  static constexpr int kWild = 8192, kScatter = 262144;
  static constexpr int kHighestFactor = 5;
  static constexpr float kWildScale = 2;  // what hangs on a wild grows with it
  static int factorOf(int id);            // 1 to 5; 0: no wild

  bool isExistingMultiplyWild();  // builds the stages
  void playMultiplyWildAction();
  void countStage(size_t stage, float seconds);
  void countUp(uint64_t from, uint64_t to, float seconds);  // both of this spin's win
  void creditWin(uint64_t toCome, float seconds);
  void stopCoinAnimation(float fadeSeconds);
  void blockInput(bool on);
  void playBGM();
  void restartBGM();

  std::vector<FairyForestMultiplyPayInfo> multiplyPayInfos_;  // empty: the win is counted in one go
  Done stopStages_;                                           // null unless they are being counted
};
