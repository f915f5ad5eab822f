#pragma once

// A chrome fruit machine with a lever. Twenty numbers stand beside its reels; that of the line on show takes the
// line's colour.
#include "slot/core/machine/slot_machine.h"

class ZavazuZure : public SlotMachine {
 public:
  ZavazuZure();
  WinSounds getWinSounds() const override;

 protected:
  void checkSymbol(SlotSpinData& spin, SpinPlan& plan) override;
  void onSpinStart(SlotSpinData& spin) override;
  void playScatterSound(int reel) override;
  void onPayShown(const PayData& pay, bool firstPass) override;
  void popupEnters(Popup popup, const PopupSpec& record, engine::Node& layer) override;
  void setFreeSpinBackground(bool free) override;

 private:
  void setPayLineNumberColor(int number, engine::Color color);  // the others are white; 0 or less: all of them
  bool canIFindScatterSymbol(int reel) const;
  bool canIHearScatterEffect(int reel) const;
  void playBGM();
};
