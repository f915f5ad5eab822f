#include "model/iap_resource.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/numbers.h"
#include "model/product_catalogue.h"
#include "model/take.h"

IAPResource::IAPResource(jsonw::From item) {
  std::string number;
  if (take::text(item, "productid", number)) productId_ = ProductCatalogue::convertProductId(number);
  take::number(item, "productid", productItem_);
  take::text(item, "actamount", price_);
  payCoin_ = jsonw::amount(item, "paycoin").value_or(0);
  amount_ = getCurrencyString(payCoin_);
  payGem_ = jsonw::amount(item, "gem").value_or(0);
  gem_ = getCurrencyString(payGem_);
  take::number(item, "vippoint", payVipPoint_);
  take::text(item, "vippoint", vipPoint_);
  take::text(item, "per", vcPer_);
}

int IAPResource::getPriceInt() const {
  constexpr double kHighest = 1e9;
  double price = 0;
  std::from_chars(price_.data(), price_.data() + price_.size(), price);
  return price > 0 ? static_cast<int>(std::ceil(std::min(price, kHighest))) : 0;
}

void IAPResource::updateItem(const IAPResource& other) {
  const IAPResource old = *this;
  *this = other;
  productId_ = old.productId_;
  type_ = old.type_;
  limitClass_ = old.limitClass_;
}
