#pragma once

// Reminds the player in the lobby that the offer of a great win ends within ten minutes.
#include "slot/core/offers/win_offer_purchase.h"
#include "ui/popup_layer.h"

class GreatWinOffer10Minute : public PopupLayer {
 public:
  static GreatWinOffer10Minute* create();
  bool init() override;

 private:
  WinOfferPurchase purchase_{*this};
};
