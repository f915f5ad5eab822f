#pragma once

// A fortune teller's table. Three cards offer free spins with crystal balls of different strength, and the popup of a
// big win grows from big to mega while the win is counted.
#include <string>
#include <vector>

#include "machines/fortuneTent/growing_win.h"

class DaduDovi : public SlotMachine {
 public:
  DaduDovi();
  void forceStopCoinAction() override;
  WinSounds getWinSounds() const override;

  // What passes on every reel in a series of so many spins; between two offers, the strip of the shorter one.
  static std::vector<int> freeSpinStrip(int spins);

 protected:
  bool initTheme() override {
    bigWin_.initCloseButton();
    return true;
  }
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  void startSpin() override;
  bool getSlotSpinArray(const SlotSpinData& spin, int reel, int size, std::vector<int>& strip) const override;
  bool isAnimationSymbol(int reel, int id) const override;
  void displayReelStopAnimation(int reel, int stopped) override;
  void playSpinSound() override;
  void playScatterSound(int reel) override;

  void closeFreeSpinNotiLayer(std::string option) override;
  void displayFreeSpinDisplayLayer(Step step) override;
  void setFreeSpinCount(int count) override;
  void setFreeSpinBackground(bool on) override;
  void endFreeSpin() override;

  void runWinCoinAction(float seconds) override;
  void displayBigWin() override { bigWin_.open(); }
  void popupEnters(Popup popup, const PopupSpec& spec, engine::Node& layer) override;
  void displayWinPopup() override;

 private:
  std::vector<int> seriesStrip_;  // empty outside a series
  GrowingWin bigWin_{*this};
};
