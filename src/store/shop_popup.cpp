#include "store/shop_popup.h"

#include "model/iap_result.h"
#include "model/product_catalogue.h"
#include "model/stat_manager.h"
#include "slot/core/offers/store_purchase.h"
#include "store/iap_manager.h"
#include "store/iap_payment_check.h"
#include "ui/progressing_layer.h"

bool ShopPopup::awaitPurchases() {
  wait_ = ProgressingLayer::over(this);
  if (!wait_) return false;
  engine::setVisible(root()->child("freeOfCharge"), IAPManager::isFreeOfCharge());
  on(StorePurchase::kEnded, [this](engine::Event& event) { onPayResultForBtn(event); });
  return true;
}

bool ShopPopup::openShop() {
  if (!awaitPurchases()) return false;
  on(ShopPopup::kCloseForAd, [this](engine::Event&) {
    dispatchLobbyPopupClearEvent();
    closePopup(false);
  });
  IAPPaymentCheck::getInstance()->restore();
  return true;
}

void ShopPopup::buy(const std::string& productId, int couponKind, int couponPer) {
  if (IAPManager::getInstance()->getBuying() || wait_->visible()) return;
  wait_->setVisible(true);
  IAPManager::getInstance()->requestPurchaseProcess(productId, couponKind, couponPer);
}

void ShopPopup::logTouchBuy(const std::string& productId, int couponKind, int couponPer, const char* currency) {
  StatManager::logForStat(StatManager::Purchase,
                          "CoinShopPopup::onTouchBuy -> PID(%s), Price(%s%s) CouponKind(%d), CouponPer(%d)",
                          productId.c_str(), currency,
                          ProductCatalogue::getInstance()->getProductPrice(productId).c_str(), couponKind, couponPer);
}

void ShopPopup::onPayResultForBtn(engine::Event& event) {
  wait_->setVisible(false);
  const auto* purchase = event.data<IAPResult>();
  if (!purchase || purchase->resultCode != 0) return;
  dispatchLobbyPopupClearEvent();
  closeWith(kBought);
}
