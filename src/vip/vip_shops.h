#pragma once

// The two VIP shops: which packs stand on their tabs.
#include "vip/vip_buy_base_layer.h"

class VIPBuyCoinLayer : public VIPBuyBaseLayer {
 public:
  static VIPBuyCoinLayer* create() { return engine::make<VIPBuyCoinLayer>(); }
  bool init() override { return initShop("vip/payment/BuyCoinLayer.csb", Coins); }

 private:
  bool initRookieNode() override;
  bool initHighRollerNode() override;
};

// Has deals only.
class VIPBuyGemLayer : public VIPBuyBaseLayer {
 public:
  static VIPBuyGemLayer* create() { return engine::make<VIPBuyGemLayer>(); }
  bool init() override { return initShop("vip/payment/BuyGemLayer.csb", Gems); }

 private:
  bool initRookieNode() override { return true; }
  bool initHighRollerNode() override { return true; }
};
