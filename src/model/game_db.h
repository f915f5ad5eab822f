#pragma once

// The device's own database: purchases that wait for the server's check. Each operation opens and closes the file.
// Main thread.
#include <map>
#include <string>
#include <vector>

#include "base/singleton.h"
#include "model/iap_result.h"

class GameDB : public Singleton<GameDB> {
 public:
  // Purchases to be checked as if the store had just reported them, a std::vector<IAPResult>.
  static constexpr char kHeldPayments[] = "GameDB::HeldPayments";

  GameDB() { init(); }
  bool init();
  void setResourcePath(const std::string& folder);  // below the player's folder
  bool createFileDB(const std::string& name);       // makes the file and its table where they are missing
  bool isExistResource(const std::string& name);

  void deletePayment(const std::string& payId);
  bool writePayment(const IAPResult& result);
  bool writePayment(const std::string& payId, const std::string& productId, const std::string& price, int payType,
                    int couponType, int couponPercent, const std::string& receipt);
  const IAPResult& newPayment(const IAPResult& result);

  // ---- kept for others: the game itself calls none of these ----
  bool writePurchaseInfo(const std::string& payId, int couponType, int couponPercent);
  int readPayment();                                     // into memory; how many
  IAPResult readPurchaseInfo(const std::string& payId);  // its coupon; result code 1 when found
  const IAPResult* getIAPResult(const std::string& payId) const;
  void autoPaidPayment() const;

 private:
  std::string folder_, path_;
  std::map<std::string, IAPResult> payments_;  // by order id
};
