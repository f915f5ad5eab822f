#pragma once

// A hay wagon at moonrise. Five or more coins shake the crate whose prize they win, and free spins are picked from
// three baskets.
#include <string>
#include <vector>

#include "slot/core/machine/slot_machine.h"

class RozUdiZevu : public SlotMachine {
 public:
  RozUdiZevu();

 protected:
  bool initTheme() override;
  void startSpin() override;
  void playSpinSound() override;
  void displayBonusGame(SlotSpinData& spin, StepChain& chain) override;
  void finishSlotSpin() override;
  void closeFreeSpinNotiLayer(std::string option) override;
  void displayFreeSpinDisplayLayer(Step step) override;
  void popupEnters(Popup popup, const PopupSpec& spec, engine::Node& layer) override;
  int getPopupFace(engine::Node* layer) const override;
  void afterCloseLayout(int kind) override;

 private:
  void initSymbolWaitingAction();
  void onEnterCallback();
  void stopBonusGame();  // puts the shaking box back
  void showLogo(bool spinning);

  std::vector<engine::Node*> coinBoxes_;        // for 5 coins and more
  std::vector<engine::Vec2> coinBoxPositions_;  // as they stood at the first coin pay
  int shakingBoxIndex_ = -1;
};
