#pragma once

// What the store said about one purchase, until the server has checked it.
#include <string>

struct IAPResult {
  std::string productId{}, orderId{}, price{}, receipt{}, purchaseToken{};
  int type = 0;
  int couponKind = 0, couponPer = 0;
  int resultCode = -1;  // 0: paid, -1: not known yet
};
