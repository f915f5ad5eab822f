#include "store/popups.h"

#include "store/buy_gem_layer.h"
#include "store/coin_shop_popup.h"

const std::vector<PopupEntry>& storePopups() {
  static const std::vector<PopupEntry> all = {
      {"coinShop", [](const PopupArgs&) { return CoinShopPopup::create(); }},
      {"gemShop", [](const PopupArgs&) { return BuyGemLayer::create(); }},
  };
  return all;
}
