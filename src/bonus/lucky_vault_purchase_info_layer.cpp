#include "bonus/lucky_vault_purchase_info_layer.h"

#include "base/sound_manager.h"
#include "ui/popups.h"

bool LuckyVaultPurchaseInfoLayer::init() {
  const auto shop = [this] {
    PopupLayer* gems = createPopup("gemShop", {{"from", "LuckyVault"}});
    switchPopup(gems);
    presentPopup(gems, {}, parent());
    closePopup(false);
  };
  return PopupLayer::init() && build("popup/bonus/luckyVault/popup/LuckyVaultGemPurchaseNode.csb",
                                     {{"btnYes", shop}, {"btnNo", [this] { closePopup(false); }}});
}

void LuckyVaultPurchaseInfoLayer::showPopup(engine::Node* parent, float unused) {
  PopupLayer::showPopup(parent, unused);
  SoundManager::getInstance()->playEffectSound("sounds/popup_show.mp3", false, 1);
}
