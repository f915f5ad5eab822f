/*
 * Lists the VIP popups by name, each with a function that creates one, so a caller needs just the
 * name and its arguments. Most entries ignore the arguments; vipShop reads a coupon kind from
 * them.
 */
#include "vip/popups.h"

#include "vip/info_popups.h"
#include "vip/notices.h"
#include "vip/vip_home_layer.h"
#include "vip/vip_shops.h"

namespace {

// "coupon": its kind, which is chosen already.
PopupLayer* vipShop(const PopupArgs& args) {
  VIPBuyCoinLayer* shop = VIPBuyCoinLayer::create();
  const auto coupon = static_cast<club::Coupon::Kind>(args.number<int>("coupon"));
  // Must follow create(): selecting a coupon works on the page and strip that the shop has built
  // by then. Kind None merely leaves the rookie tab open. A shop that failed to build is passed on
  // as null.
  if (shop) shop->setSelectedCoupon(VIPBuyBaseLayer::Rookie, VIPBuyBaseLayer::Coins, coupon);
  return shop;
}

}  // namespace

const std::vector<PopupEntry>& vipPopups() {
  using Change = VipGradeChangeLayerType;
  static const std::vector<PopupEntry> all = {
      {"vipHome", [](const PopupArgs&) { return VIPHomeLayer::create(); }},
      {"vipBenefits", [](const PopupArgs&) { return VIPBenefitInfoLayer::create(); }},
      {"vipFaq", [](const PopupArgs&) { return VIPFaqLayer::create(); }},
      {"vipHelp", [](const PopupArgs&) { return VIPHelpLayer::create(); }},
      {"vipShop", vipShop},
      {"vipNewCoupon", [](const PopupArgs&) { return VIPNewCouponLayer::create(); }},
      {"vipCong", [](const PopupArgs&) { return VIPCongLayer::create(); }},
      {"vipGradeUp", [](const PopupArgs&) { return VIPGradeUpLayer::create(VipGradeUpLayerType::Platinum); }},
      {"vipGradeRise", [](const PopupArgs&) { return VIPGradeChangeLayer::create(Change::Congratulation); }},
      {"vipGradeDrop", [](const PopupArgs&) { return VIPGradeChangeLayer::create(Change::DropWarning); }},
  };
  return all;
}
