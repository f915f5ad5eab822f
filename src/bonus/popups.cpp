#include "bonus/popups.h"

#include "bonus/ads_popups.h"
#include "bonus/daily_bonus.h"
#include "bonus/daily_spin_layer.h"
#include "bonus/gdpr_popup.h"
#include "bonus/lucky_vault_help_layer.h"
#include "bonus/lucky_vault_main_layer.h"
#include "bonus/lucky_vault_purchase_info_layer.h"

const std::vector<PopupEntry>& bonusPopups() {
  static const std::vector<PopupEntry> all = {
      {"adsDownload", [](const PopupArgs&) { return AdsDownloadLayer::create(1); }},
      {"adsAllIn",
       [](const PopupArgs& a) { return AdsPopupLayer::create("allin", a.number("coins"), a.number<int>("left")); }},
      {"adsResult",
       [](const PopupArgs& a) {
         return AdsResultPopupLayer::create(a.text("type"), a.number("origin"), a.number("reward"));
       }},
      {"dailySpin", [](const PopupArgs& a) { return DailySpin2Layer::create(a.text("gift")); }},
      {"dailyBonus",
       [](const PopupArgs& a) {
         DailyBonusWrapperLayer* popup = DailyBonusWrapperLayer::create();
         if (popup) popup->setAutoCheck(a.number("auto") != 0);
         if (popup) popup->setIncreaseInbox(a.number("inbox") != 0);
         return popup;
       }},
      {"gdpr", [](const PopupArgs&) { return GDPRPopup::create(); }},
      {"luckyVault", [](const PopupArgs&) { return LuckyVaultMainLayer::create(); }},
      {"luckyVaultGems", [](const PopupArgs&) { return LuckyVaultPurchaseInfoLayer::create(); }},
  };
  return all;
}
