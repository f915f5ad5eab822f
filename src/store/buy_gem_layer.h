#pragma once

// The gem shop: a row for each pack. While an ad pays gems, it has the last row.
#include "store/shop_popup.h"

class IAPResource;

class BuyGemLayer : public ShopPopup {
 public:
  // `place`: where it was opened from, which changes nothing.
  static BuyGemLayer* create(const std::string& /*place*/) { return engine::make<BuyGemLayer>(); }
  bool init() override;

 private:
  engine::Node* createRow(int i, const IAPResource& pack);  // null: incomplete
  engine::Node* createAdCell();                             // null: no ad pays gems now
  void onClickButtonGemPurchase(const std::string& productId);
};
