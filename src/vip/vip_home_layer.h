#pragma once

// The VIP lounge: the player's standing, the coupons that are left, the month's gems, and the ways to the shops.
//   vip_home_layer.cpp          frame, overlays and gems
//   vip_home_layer_coupons.cpp  the carousel of coupons
//   vip_home_layer_status.cpp   the status panels
#include "engine/widgets/views.h"
#include "vip/club_popup.h"

class VIPHomeLayer : public ClubPopup {
 public:
  static VIPHomeLayer* create() { return engine::make<VIPHomeLayer>(); }  // null: one is open, or no VIP record
  bool init() override;
  void showPopup(engine::Node* parent, float unused = 0) override;
  void closePopup(bool force = false) override;

  // ---- kept for others: the game itself calls none of these ----
  // Other wordings of the two-row panel.
  bool loadStatusBronzeLayer();
  bool loadStatusDropLayer();
  bool loadStatusSameLayer();
  bool loadStatusUpLayer() { return loadStatusSameLayer(); }
  static int64_t getRemainTime(int64_t time, int64_t flag);
  static int getNextCouponIndex() { return 0; }

 private:
  void onClickHelpButton();
  void showHelp(bool on);
  void onClickPointInfoButton();
  void onClickShopButton();
  void openAbove(const char* popup);
  static bool showCaption(engine::Node* button, std::string_view caption);

  bool initMyGemLayer();
  void showNoGems();
  void claimGems();
  void onGemClaimAnswer(engine::Event& event);
  void customEventVipGamClaim(engine::Event& event);

  bool initCouponVipLayer();
  engine::Node* insertCouponPage(int index, int tag);
  bool insertEmptyPage();
  void insertVipCoupon(const club::Coupon& coupon, int index);
  void turnCoupons(int pages);
  void callbackCouponPageView();
  void callbackScheduleCouponPageView(float dt);

  bool initMyStatus();
  engine::Node* loadStatusHead(const char* layer, int rows);
  bool loadStatusVVIPLayer();
  bool loadStatusBlackDiamondLayer();
  bool loadStatusNormalLayer();

  engine::PageView* couponPageView_ = nullptr;
  engine::Node *helpLayer_ = nullptr, *helpBtn_ = nullptr, *btnHelpClose_ = nullptr, *vipPointLayer_ = nullptr;
  engine::Node *noGems_ = nullptr, *gems_ = nullptr;
  engine::Button* gemButton_ = nullptr;
  int couponPageCount_ = 0;        // at the start
  float couponScrollElapsed_ = 0;  // seconds since the carousel last turned
};
