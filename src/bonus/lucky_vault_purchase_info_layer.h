#pragma once

// The question to a player whose gems do not reach for a lucky vault: "yes" leads to the gem shop.
#include "ui/popup_layer.h"

class LuckyVaultPurchaseInfoLayer : public PopupLayer {
 public:
  static LuckyVaultPurchaseInfoLayer* create() { return engine::make<LuckyVaultPurchaseInfoLayer>(); }
  bool init() override;
  void showPopup(engine::Node* parent, float unused = 0) override;
};
