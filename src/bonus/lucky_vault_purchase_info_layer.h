#pragma once

// The question to a player whose gems do not reach for a lucky vault: "yes" leads to the gem shop.
#include "bonus/lucky_vault_popup.h"

class LuckyVaultPurchaseInfoLayer : public LuckyVaultPopup {
 public:
  static LuckyVaultPurchaseInfoLayer* create() { return engine::make<LuckyVaultPurchaseInfoLayer>(); }
  bool init() override;
};
