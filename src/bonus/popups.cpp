/*
 * Holds the table that ties popup names to the functions that make them. Each entry turns loosely
 * typed named arguments into what its layer's create function takes, so an argument's name here
 * has to match the one the opener passes.
 */
#include "bonus/popups.h"

#include "bonus/ads_keep_reward_layer.h"
#include "bonus/ads_popups.h"
#include "bonus/daily_bonus.h"
#include "bonus/daily_spin_layer.h"
#include "bonus/gdpr_popup.h"
#include "bonus/lucky_vault_help_layer.h"
#include "bonus/lucky_vault_main_layer.h"
#include "bonus/lucky_vault_purchase_info_layer.h"
#include "bonus/rating_popups.h"
#include "bonus/sale_layer.h"

const std::vector<PopupEntry>& bonusPopups() {
  // Built on the first call and kept for the life of the program, so the returned reference stays
  // valid.
  static const std::vector<PopupEntry> all = {
      {"adsDownload", [](const PopupArgs&) { return AdsDownloadLayer::create(1); }},
      {"adsAllIn",
       [](const PopupArgs& a) { return AdsPopupLayer::create("allin", a.number("coins"), a.number<int>("left")); }},
      {"adsKeepReward", [](const PopupArgs& a) { return AdsKeepRewardLayer::create(a.text("zone")); }},
      {"adsResult",
       [](const PopupArgs& a) {
         return AdsResultPopupLayer::create(a.text("type"), a.number("origin"), a.number("reward"));
       }},
      {"dailySpin",
       [](const PopupArgs& a) {
         // A "paidGift" that is not empty takes the place of "gift"; "payId" is handed on in both
         // cases.
         const std::string paid = a.text("paidGift");
         return DailySpin2Layer::create(paid.empty() ? a.text("gift") : paid, a.text("payId"));
       }},
      {"dailyBonus",
       [](const PopupArgs& a) {
         DailyBonusWrapperLayer* popup = DailyBonusWrapperLayer::create();
         // Flags travel as numbers, where anything but 0 means true. If the layer could not be
         // made, the null pointer goes back to the caller untouched.
         if (popup) popup->setAutoCheck(a.number("auto") != 0);
         if (popup) popup->setIncreaseInbox(a.number("inbox") != 0);
         return popup;
       }},
      {"gdpr", [](const PopupArgs&) { return GDPRPopup::create(); }},
      {"havingFun", [](const PopupArgs&) { return HavingFunLayer::create(); }},
      {"sale", [](const PopupArgs&) { return SaleLayer::create(); }},
      {"luckyVault", [](const PopupArgs&) { return LuckyVaultMainLayer::create(); }},
      {"luckyVaultGems", [](const PopupArgs&) { return LuckyVaultPurchaseInfoLayer::create(); }},
  };
  return all;
}
