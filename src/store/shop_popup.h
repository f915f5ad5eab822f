#pragma once

// What the shops share: a purchase covers the shop until the store has ended it, and a paid one closes it.
#include <string>

#include "ui/popup_layer.h"

class ProgressingLayer;

class ShopPopup : public PopupLayer {
 public:
  static constexpr char kCloseForAd[] = "ADS::CLOSE::SHOP::EVENT";
  static constexpr int kBought = 1;  // how it was closed

 protected:
  bool openShop();        // last step of `init`
  bool awaitPurchases();  // the same for a single offer, which replays no earlier purchase
  void buy(const std::string& productId, int couponKind = 0, int couponPer = 0);  // not while another one runs
  static void logTouchBuy(const std::string& productId, int couponKind, int couponPer, const char* currency = "");

 private:
  void onPayResultForBtn(engine::Event& event);

  ProgressingLayer* wait_ = nullptr;
};
