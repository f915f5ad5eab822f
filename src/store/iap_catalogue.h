#pragma once

// The operations of the ProductCatalogue as IAPManager offers them to those who build on the game. The game itself asks
// the catalogue.
#include <string>
#include <vector>

#include "model/product_catalogue.h"

class IAPCatalogue {
  using Text = const std::string&;
  static ProductCatalogue& all() { return *ProductCatalogue::getInstance(); }

 public:
  static bool saveItemInfo(jsonw::From array) { return all().saveItemInfo(array); }
  static bool loadItemInfo() { return all().loadItemInfo(); }
  static void updateItemInfo() { all().updateItemInfo(); }
  static void updateIAPResource(const IAPResource& item) { all().updateIAPResource(item); }
  static void insertDealItem(jsonw::From array) { all().insertDealItem(array); }
  static void clear() { all().clear(); }
  static IAPResource* getIAPResource(Text productId) { return all().getIAPResource(productId); }
  static IAPResource* getIAPResource(int productItem) { return all().getIAPResource(productItem); }
  static bool hasIAPItem(int productItem) { return all().hasIAPItem(productItem); }
  static std::string getProductPrice(Text productId) { return all().getProductPrice(productId); }
  static std::string getProductAmount(Text productId) { return all().getProductAmount(productId); }
  static int getProductType(Text productId) { return all().getProductType(productId); }
  static std::string convertProductId(int productItem) { return ProductCatalogue::convertProductId(productItem); }
  static std::string convertProductId(Text productItem) { return ProductCatalogue::convertProductId(productItem); }
  static int getCoinMaxItem() { return ProductCatalogue::getCoinMaxItem(); }
  static void setDefaultCoinItem(std::vector<int>& items) { ProductCatalogue::setDefaultCoinItem(items); }
  static void setDefaultGemItem(std::vector<int>& items) { ProductCatalogue::setDefaultGemItem(items); }
};
