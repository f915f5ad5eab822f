#pragma once

// Has the server check and book what the store has sold, one purchase at a time, and shows the player the outcome. Ends
// every purchase with "PurchasedPayResultUIEvent" and its IAPResult. Main thread.
#include <map>
#include <optional>
#include <set>
#include <string>

#include "base/json.h"
#include "base/singleton.h"
#include "engine/core/event.h"
#include "engine/core/ref.h"
#include "engine/core/timers.h"
#include "model/iap_result.h"

class PopupLayer;
class PurchasingLayer;

class IAPPaymentCheck : public Singleton<IAPPaymentCheck> {
 public:
  // What the purchase popup opens when it closes.
  enum NextPopup : int { None = -1, VipClassChanged = 0, VipClassUp = 1, NewStepUp = 2, NewMvp = 3 };

  IAPPaymentCheck();
  ~IAPPaymentCheck();
  void restore();  // checks again what was paid but never finished

  // The overlay that every scene holds for the time of a check.
  void initPurchasingLayer();
  void clearPurchasingLayer();

 private:
  // Bought turns of the wheel: the store keeps the purchase until the wheel has paid them.
  struct PurchaseRespin {
    IAPResult purchase{};
    std::string payId{};
    int64_t time = 0;  // when the wheel was last told of it
    bool paidOut = false;
  };

  void onProcessReceiptQueueCallback();
  void begin(IAPResult purchase);
  void ask();
  void onRequestTimeoutCallback(float elapsed);
  void onPayReceiptResult(engine::Event& event);
  void completed(const jsonw::Document& answer);
  void alreadyPaid(const jsonw::Document& answer);
  PopupLayer* credit(const jsonw::Document& answer);  // the popup that tells of it, if any
  void endWinOffer() const;
  bool validateRespinPurchase(const std::string& payId);
  void onSpinsPaidOut(const std::string& id);  // pay id or order id
  void showOverlay();
  void completeState(PopupLayer* outcome);

  std::optional<IAPResult> purchase_;                      // under check
  std::string transactionId_;                              // its id, as the server names it
  bool refused_ = false;                                   // the server does not know it
  int retry_ = 0;                                          // requests sent for it
  float elapsed_ = 0;                                      // seconds since the first one
  std::set<std::string> ended_;                            // order ids whose late answers count no more
  std::map<std::string, PurchaseRespin> respinPurchases_;  // by order id
  engine::Weak<PurchasingLayer> overlay_;
  engine::Timers timers_;
  engine::Listeners listeners_;
};
