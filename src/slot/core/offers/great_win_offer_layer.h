#pragma once

// After a great win: a coin pack at a special price for a limited time.
#include "slot/core/offers/win_offer_purchase.h"
#include "ui/popup_layer.h"

class GreatWinOfferLayer : public PopupLayer {
 public:
  static GreatWinOfferLayer* create(float patience = 60);  // seconds until it closes by itself
  using PopupLayer::init;
  bool init(float patience);
  bool setData();  // false: the store has no such pack

 private:
  void showRemainTime();

  WinOfferPurchase purchase_{*this};
};
