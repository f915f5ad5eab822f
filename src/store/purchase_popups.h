#pragma once

// What the player sees of a purchase: the wait while the server checks it, and how it ended.
#include <cstdint>

#include "model/balance.h"
#include "ui/popup_layer.h"

struct PurchasePay {
  uint64_t userCoin = 0, userGem = 0;     // after the purchase
  uint64_t coin = 0, gem = 0;             // paid
  int next = -1;                          // IAPPaymentCheck::NextPopup
  Balance::Held heldCoins{}, heldGems{};  // until the player has seen them
  Balance::Held heldBonus{};              // of a new VIP class; its popup follows this purchase's
};
Balance::Held heldClassBonus();  // null: none waits for an offer to close

// Lies hidden in its scene; a check shows it, and closing only hides it again.
class PurchasingLayer : public PopupLayer {
 public:
  enum State : int { Process = 0, Restore = 1 };  // Restore: it was paid earlier, and the game is only catching up

  static PurchasingLayer* create() { return engine::make<PurchasingLayer>(); }
  bool init() override;
  void setState(State state);
  void setProgress(float percent);
  void showPopup(engine::Node* unused, float delay = 0) override;
  void closePopup(bool force = false) override;
  bool onTouchBegan(const engine::TouchInfo&) override { return shown_; }

 private:
  engine::LoadingBar* bar_ = nullptr;
  engine::Node *process_ = nullptr, *restore_ = nullptr;
  bool shown_ = false;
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
  static PurchaseResultLayer* create(int next) { return engine::make<PurchaseResultLayer>(next); }
  using PopupLayer::init;
  bool init(int next);  // IAPPaymentCheck::NextPopup
};
