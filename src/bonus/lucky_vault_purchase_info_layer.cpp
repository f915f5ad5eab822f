/*
 * Asks a yes or no question: yes puts the gem shop under this popup's own parent and then closes
 * the question, no just closes it.
 */
#include "bonus/lucky_vault_purchase_info_layer.h"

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
