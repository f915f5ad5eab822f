#pragma once

// The coin shop: packs for money, the VIP coupon that doubles one of them, and the player's VIP card. A sale and a
// special deal have tabs of their own while they run.
#include <string>
#include <vector>

#include "store/shop_popup.h"

class DealInfo;
class IAPResource;

class CoinShopPopup : public ShopPopup {
 public:
  // Opens on the best tab that there is. `place`: where it was opened from, which changes nothing.
  static CoinShopPopup* create(const std::string& place);
  bool init() override;
  void showSale();   // while one runs
  void showPacks();  // which alone take the coupon

 private:
  enum Tab : int { Coin = 1, Sale = 2, Special = 3 };
  struct Pack {
    engine::Label *label, *perLabel;
    uint64_t coins, perDollar;
  };

  void initCoinLayer();
  bool initCoinItem(engine::Node* cell, const IAPResource* pack);
  void initSaleLayer();
  bool initSaleItem(engine::Node* cell, const DealInfo* deal);
  void initTab();
  bool initSpecialLayer();
  void initCouponLayer();
  void initVipLayer();
  void changeTab(Tab tab);
  void setCoupon(bool select, bool lock, bool animate);
  void onTouchBuy(const std::string& productId);

  engine::Button *coinTab_ = nullptr, *saleTab_ = nullptr, *specialTab_ = nullptr, *couponBtn_ = nullptr;
  engine::Node *coinLayer_ = nullptr, *saleLayer_ = nullptr, *couponLayer_ = nullptr, *couponMore_ = nullptr;
  engine::Node* specialLayer_ = nullptr;
  std::vector<Pack> packs_;
  Tab tab_{};
  int couponCount_ = 0;
  bool couponSelected_ = false;
};
