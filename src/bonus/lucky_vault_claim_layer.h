#pragma once

// What the popups share that ask the server for a lucky vault: to start one, to open one whose time is up, or to open
// one at once after a video ad. The coins that come out are shown by LuckyVaultCongLayer.
#include "bonus/lucky_vault_popup.h"
#include "engine/core/event.h"
#include "ui/ad_offer.h"
#include "ui/progressing_layer.h"

class LuckyVaultClaimLayer : public LuckyVaultPopup {
 protected:
  enum Claim { Start = 1, Open = 2 };

  explicit LuckyVaultClaimLayer(const char* answer) : answer_(answer) {}
  bool prepare();  // after the scene file is in: the overlay lies over it
  void claim(Claim what, int vault);
  void watchAd(int vault);  // and open the vault
  bool hasVideo() const;    // false: all of today's are watched
  static std::string gemPrice(int vault);
  // The server has answered and the model is new. `opened`: shows the coins; null when there are none.
  virtual void claimed(PopupLayer* opened) = 0;

 private:
  void onResponseLuckyVaultClaim(engine::Event& event);
  void fail();

  const char* answer_;        // event of this popup's own claims
  int vault_ = 0, kind_ = 0;  // last asked for
  bool asked_ = false;
  AdOffer videoAd_{"luckyvault"};
  ProgressingLayer* progress_ = nullptr;
};
