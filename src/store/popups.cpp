#include "store/popups.h"

#include "store/buy_gem_layer.h"
#include "store/coin_shop_popup.h"
#include "store/offer_popups.h"

const std::vector<PopupEntry>& storePopups() {
  static const std::vector<PopupEntry> all = {
      {"coinShop", [](const PopupArgs& a) { return CoinShopPopup::create(a.number("sale") != 0); }},
      {"gemShop", [](const PopupArgs&) { return BuyGemLayer::create(); }},
      {"mvp", [](const PopupArgs&) { return MvpPopup::create(); }},
      {"stepUp", [](const PopupArgs&) { return StepUpPopup::create(); }},
  };
  return all;
}
