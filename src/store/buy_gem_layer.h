#pragma once

// The gem shop: a row for each pack.
#include "store/shop_popup.h"

class IAPResource;

class BuyGemLayer : public ShopPopup {
 public:
  static BuyGemLayer* create() { return engine::make<BuyGemLayer>(); }
  bool init() override;

 private:
  engine::Node* createRow(int i, const IAPResource& pack);  // null: incomplete
  void onClickButtonGemPurchase(const std::string& productId);
};
