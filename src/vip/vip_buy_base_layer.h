#pragma once

// The frame of the VIP shop: tabs of packs that tell which class they would bring, and a strip with both coupons.
//   vip_buy_base_layer.cpp          tabs, packs, deals and the purchase
//   vip_buy_base_layer_coupons.cpp  the strip, and what a coupon does to the packs
#include "ui/progressing_layer.h"
#include "vip/club_popup.h"

class VIPBuyBaseLayer : public ClubPopup {
 public:
  enum Tab : int { Rookie = 0, HighRoller = 1, Deal = 2 };
  enum ShopKind : int { Coins = 1, Gems = 2 };

  void setSelectedCoupon(Tab tab, ShopKind shopKind, club::Coupon::Kind coupon);  // as if the player had chosen them
  bool initDealSinglePackNode(int kind);                                          // 1: gems, else coins

  // Names of frames; "" for a class that has none.
  static std::string getMyCardImage(int vipClass);
  static std::string getStatusInfoImage(int vipClass);
  static std::string getCoinTitleImage(int highRoller, int position);
  static std::string getGemTitleImage(int highRoller, int position);

  // ---- kept for others: the game itself calls none of these ----
  bool initDealMultiPackNode(int kind);  // 2: coins and gems, else coins and a coupon

 protected:
  static constexpr int kPacks = 6, kFirstPurchase = 9000001;

  bool initShop(const char* sceneFile, ShopKind kind);
  virtual bool initRookieNode() = 0;
  virtual bool initHighRollerNode() = 0;

  engine::Node* initTab(Tab tab);  // its page; null: there is none
  void initPack(engine::Node* panel, int product);
  static engine::Node* panelAt(engine::Node* page, int position);  // from 1
  static bool offersFirstPurchase();
  static bool storeRefuses(int product);

 private:
  struct Page {
    engine::Node* node = nullptr;
    engine::Button* tab = nullptr;
  };

  bool initDealNode();
  void sell(engine::Widget* button, int product);
  void onTouchBuyCoin(int product);
  void onPayResultForBtn(engine::Event& event);
  void onTouchTab(Tab tab);
  void showPage(Tab tab);
  static void setPaymentText(int product, engine::Node* panel);
  static void showPerDollar(engine::Node* panel, int couponPercent);
  void onTouchStatusUpCallback(engine::Node* panel);

  bool initCouponNode();
  void initCoupon(club::Coupon::Kind kind);
  bool initCouponMoreNode();
  engine::Node* strip(std::string_view path) const;  // null: not there
  engine::Button* couponButton(club::Coupon::Kind kind) const;
  void markCoupon(club::Coupon::Kind kind);
  void onTouchCoupon(club::Coupon::Kind kind);
  void carryCouponToTab();
  void setCouponMoreNode(bool show);
  void playCouponMore(bool apply);
  void setCouponMoreAni(bool apply);
  void setOrgCoinText();

  Tab selectedTab_ = Rookie;
  ShopKind shopKind_ = Coins;
  club::Coupon::Kind selectedCoupon_ = club::Coupon::None;
  float lastCouponPercent_ = 0;  // stays when the coupon is cleared
  Page pages_[3];                // by Tab
  engine::Node *shownStatusUpNode_ = nullptr, *couponNode_ = nullptr, *couponMoreNode_ = nullptr;
  ProgressingLayer* progressingLayer_ = nullptr;
};
