#pragma once

// How screens below the store have it sell something: they raise this, the store marks it as taken, and the end of the
// attempt comes as "PurchasedPayResultUIEvent" with the store's IAPResult.
#include <string>

#include "engine/core/event.h"

struct StorePurchase {
  static constexpr char kEvent[] = "IAP::EVENT::PURCHASE";
  static constexpr char kEnded[] = "PurchasedPayResultUIEvent";

  std::string productId{};  // the full store id
  int couponKind = 0, couponPercent = 0;
  bool taken = false;  // false: another purchase is running, or there is no store
};

// What those screens may know of the store.
struct StoreState {
  static constexpr char kEvent[] = "IAP::EVENT::STATE";
  enum Type : int { GooglePlay = 1, AppStore = 2, Amazon = 3 };

  Type type = GooglePlay;
  bool buying = false, freeOfCharge = false;

  static StoreState ask() {
    StoreState state;
    engine::raise(kEvent, state);
    return state;
  }
  // The dearest packs are more than some stores allow.
  bool refuses(int product) const {
    return product == 9100300 ? type != GooglePlay : product == 9100200 && type == AppStore;
  }
};

// Bought turns of the daily wheel. The store keeps the purchase, and offers it again, until the wheel has paid them.
struct PaidSpins {
  static constexpr char kBought[] = "IAP::EVENT::SPINS_BOUGHT";  // to the wheel on stage
  static constexpr char kPaidOut[] = "IAP::EVENT::SPINS_PAID";   // from the wheel, once the server has booked them

  std::string payId{};
  bool taken = false;  // false: no wheel is open, and the store opens "dailySpin" with "payId"
};
