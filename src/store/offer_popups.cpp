#include "store/offer_popups.h"

#include "store/coin_shop_popup.h"
#include "store/special_deals.h"
#include "ui/popups.h"

bool MvpPopup::init() {
  if (!PopupLayer::init() ||
      !build("popup/shopNew/MvpPopup.csb", {{"closeBtn", [this] { closePopup(false); }, NodeSlot::Optional}}))
    return false;
  special_deals::initMvpLayer(root(), [this](const std::string& productId) {
    logTouchBuy(productId, 0, 0);
    buy(productId);
  });
  return awaitPurchases();
}

bool StepUpPopup::init() {
  return PopupLayer::init() &&
         build("popup/shopNew/StepUpPopup.csb", {{"closeBtn", [this] { closePopup(false); }, NodeSlot::Optional},
                                                 {"shopBtn", [this] { onTouchShop(); }, NodeSlot::Optional}});
}

void StepUpPopup::onTouchShop() {
  if (presentPopup(CoinShopPopup::create("Buy"))) closePopup(false);
}
