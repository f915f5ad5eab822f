#pragma once

// What the player sees of a purchase: the wait while the server checks it, and how it ended.
#include <cstdint>

#include "ui/popup_layer.h"

struct PurchasePay {
  uint64_t userCoin = 0;       // balance after the purchase
  uint64_t coin = 0, gem = 0;  // paid
  int next = -1;               // IAPPaymentCheck::NextPopup
};

class PurchasingLayer : public PopupLayer {
 public:
  // `restoring`: it was paid earlier, and the game is only catching up.
  static PurchasingLayer* create(bool restoring) { return engine::make<PurchasingLayer>(restoring); }
  using PopupLayer::init;
  bool init(bool restoring);
  void setProgress(float percent);

 private:
  engine::LoadingBar* bar_ = nullptr;
};

// Coins or gems have come, and fly to their counter; or nothing has, and there is help.
class PurchaseLayer : public PopupLayer {
 public:
  static PurchaseLayer* create(const PurchasePay& pay) { return engine::make<PurchaseLayer>(&pay); }
  static PurchaseLayer* createFailed() { return engine::make<PurchaseLayer>(nullptr); }
  using PopupLayer::init;
  bool init(const PurchasePay* pay);  // null: failed
};

// Coins and gems together.
class PurchaseDealLayer : public PopupLayer {
 public:
  static PurchaseDealLayer* create(const PurchasePay& pay) { return engine::make<PurchaseDealLayer>(pay); }
  using PopupLayer::init;
  bool init(const PurchasePay& pay);
};

// The server had booked this purchase before.
class PurchaseResultLayer : public PopupLayer {
 public:
  static PurchaseResultLayer* create() { return engine::make<PurchaseResultLayer>(); }
  bool init() override;
};
