#pragma once

// The offers that follow a purchase.
#include "store/shop_popup.h"

// Sells the MVP deal on the spot.
class MvpPopup : public ShopPopup {
 public:
  static MvpPopup* create() { return engine::make<MvpPopup>(); }
  bool init() override;
};

// Tells of the step-up deal, which the coin shop sells.
class StepUpPopup : public PopupLayer {
 public:
  static StepUpPopup* create() { return engine::make<StepUpPopup>(); }
  bool init() override;

 private:
  void onTouchShop();
};
