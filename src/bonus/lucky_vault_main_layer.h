#pragma once

// The player's three lucky vaults: empty, waiting for their start, unlocking, or ready to open.
#include <array>

#include "bonus/lucky_vault_claim_layer.h"

class LuckyVaultMainLayer : public LuckyVaultClaimLayer {
 public:
  static LuckyVaultMainLayer* create() { return engine::make<LuckyVaultMainLayer>(); }
  LuckyVaultMainLayer() : LuckyVaultClaimLayer("WEB_RES_CLAIM_LUCKYVAULT_MAIN") {}
  bool init() override;
  void refreshLuckyVaultBox();

 private:
  // Vaults count from 1.
  bool initLuckyVaultSlot(int index);
  void setLuckyVaultSlot(int index);
  void onClickButtonLuckyVault(int index);
  void onClickButtonOpenNow(int index);
  void onClickButtonOpen(int index);
  void claimed(PopupLayer* opened) override;

  std::array<engine::Node*, 3> slots_{};
  engine::Node* infoObtainVault_ = nullptr;
};
