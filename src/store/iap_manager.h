#pragma once

// The bridge to the device's store: starts a purchase and keeps what the store answers until IAPPaymentCheck takes it.
// What is for sale stands in the ProductCatalogue. Main thread.
#include <deque>
#include <memory>
#include <optional>
#include <string>

#include "base/singleton.h"
#include "engine/core/event.h"
#include "model/field.h"
#include "model/iap_result.h"

class IAPManager : public Singleton<IAPManager> {
 public:
  IAPManager();  // also hears StorePurchase, and payments that the device's database has held

  bool loadIAPPlugin();  // false: there is no store
  // False: another purchase is running, or there is no store. Else "PurchasedPayResultUIEvent" ends it.
  bool requestPurchaseProcess(const std::string& productId, int couponKind, int couponPer);
  void onPayResult(int code, const std::string& text);  // 0: paid
  std::optional<IAPResult> takePayResult();             // the oldest that waits
  void finishTransaction(const IAPResult& purchase);    // the store may forget it
  // Reports a purchase again that was paid but never finished. False: there is none.
  bool getRestorePurchase();
  static void sendLogPurchase(const IAPResult& purchase, bool test);

  // The store of a computer sells for nothing; screens that show a price say so.
  static bool isFreeOfCharge();

  SHOWN(bool, buying_, getBuying, false);        // the store has not answered yet
  SHOWN(bool, restoring_, getRestoring, false);  // the last answer was about an earlier purchase

 private:
  bool started_ = false;
  IAPResult current_;                                           // what is being bought: product, price and coupon
  std::deque<IAPResult> results_;                               // not checked yet
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);  // the store may answer a game that has ended
  engine::Listeners listeners_;
};
