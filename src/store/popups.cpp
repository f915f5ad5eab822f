#include "store/popups.h"

#include "store/buy_gem_layer.h"
#include "store/coin_shop_popup.h"
#include "store/offer_popups.h"

const std::vector<PopupEntry>& storePopups() {
  static const std::vector<PopupEntry> all = {
      {"coinShop",
       [](const PopupArgs& a) {
         CoinShopPopup* shop = CoinShopPopup::create(a.text("from"));
         if (shop && a.number("sale") != 0) shop->showSale();
         if (shop && a.number("coupon") != 0) shop->showPacks();
         return shop;
       }},
      {"gemShop", [](const PopupArgs& a) { return BuyGemLayer::create(a.text("from")); }},
      {"mvp", [](const PopupArgs&) { return MvpPopup::create(); }},
      {"stepUp", [](const PopupArgs&) { return StepUpPopup::create(); }},
  };
  return all;
}
