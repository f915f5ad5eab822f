#pragma once

// Has the server check and book what the store has sold, one purchase at a time, and shows the player the outcome. Ends
// every purchase with "PurchasedPayResultUIEvent" and its IAPResult. Main thread.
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

 private:
  void onProcessReceiptQueueCallback();
  void begin(IAPResult purchase);
  void ask();
  void onRequestTimeoutCallback(float elapsed);
  void onPayReceiptResult(engine::Event& event);
  void completed(const jsonw::Document& answer);
  void endWinOffer() const;
  void completeState(PopupLayer* outcome);

  std::optional<IAPResult> purchase_;  // under check
  int retry_ = 0;                      // requests sent for it
  float elapsed_ = 0;                  // seconds since the first one
  std::set<std::string> ended_;        // order ids whose late answers count no more
  engine::Weak<PurchasingLayer> overlay_;
  engine::Timers timers_;
  engine::Listeners listeners_;
};
