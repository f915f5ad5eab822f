#include "store/purchase_popups.h"

#include "base/numbers.h"
#include "model/game_user.h"
#include "store/iap_manager.h"
#include "store/iap_payment_check.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

constexpr int kOverlayZ = 59999;
constexpr const char* kNext[] = {"vipCong", "vipGradeUp", "stepUp", "mvp"};  // by IAPPaymentCheck::NextPopup

uint64_t held(int64_t balance) {
  return static_cast<uint64_t>(std::max<int64_t>(balance, 0));
}

// The popup that tells of a new VIP class brings its bonus itself, though the balance holds it already.
void collect(const PurchasePay& pay) {
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  if (!scene) return;
  const GameUser& player = *GameUser::getInstance();
  PopupLayer* next = pay.next >= 0 ? createPopup(kNext[pay.next]) : nullptr;
  const bool bonusLater = next && pay.next == IAPPaymentCheck::VipClassUp && player.getVIP();
  const uint64_t later = bonusLater ? held(player.getVIP()->getStatusBonus()) : 0;
  if (pay.coin > 0) scene->setCoinTopParticleAction(minusFloor0(pay.userCoin, later), pay.coin, 1);
  if (pay.gem > 0) scene->setGemTopParticleAction(held(player.getGem()) + pay.gem, pay.gem, 1);
  scene->setTopBuyButtonChange();
  if (next) presentPopup(next);
}

}  // namespace

bool PurchasingLayer::init(bool restoring) {
  engine::Node *process = nullptr, *restore = nullptr;
  if (!PopupLayer::init() || !build("popup/purchase/PurchasingLayer.csb",
                                    {{"processBg", process}, {"restoreBg", restore}, {"loadingBar", bar_}}))
    return false;
  process->setVisible(!restoring);
  restore->setVisible(restoring);
  setProgress(0);
  setZ(kOverlayZ);
  return true;
}

void PurchasingLayer::setProgress(float percent) {
  bar_->setPercent(percent);
}

bool PurchaseLayer::init(const PurchasePay* pay) {
  engine::Label* amount = nullptr;
  const auto ok = [this, paid = pay ? *pay : PurchasePay()] {
    collect(paid);
    closePopup(false);
  };
  const auto help = [this] {
    openPopup("support", {{"from", 2}});
    closePopup(false);
  };
  if (!PopupLayer::init() || !build("popup/purchase/PurchaseLayer.csb",
                                    {{"okBtn", ok},
                                     {"piluBtn", help},
                                     {"failBuyImg/closeBtn", [this] { closePopup(false); }, NodeSlot::Optional},
                                     {"amountText", amount}}))
    return false;
  const bool bought = pay != nullptr, onlyGems = pay && pay->coin == 0 && pay->gem > 0;
  const std::pair<const char*, bool> parts[] = {
      {"okBtn", bought},       {"completeBuyImg", bought},
      {"amountText", bought},  {"completeCoinImg", bought && !onlyGems},
      {"piluBtn", !bought},    {"completeGemImg", onlyGems},
      {"failBuyImg", !bought}, {"freeOfCharge", bought && IAPManager::isFreeOfCharge()},
      {"failMsgText", !bought}};
  for (const auto& [name, shown] : parts) engine::setVisible(root()->child(name), shown);
  if (pay) amount->setText(getCurrencyString(onlyGems ? pay->gem : pay->coin));
  amount->setColor(onlyGems ? engine::Color{255, 216, 233} : engine::Color{255, 255, 200});
  return true;
}

bool PurchaseDealLayer::init(const PurchasePay& pay) {
  engine::Label *coins = nullptr, *gems = nullptr;
  const auto ok = [this, pay] {
    collect(pay);
    closePopup(false);
  };
  if (!PopupLayer::init() ||
      !build("popup/purchase/PurchaseDealLayer.csb", {{"okBtn", ok}, {"coinText", coins}, {"gemText", gems}}))
    return false;
  coins->setText(getCurrencyString(pay.coin));
  gems->setText(getCurrencyString(pay.gem));
  engine::setVisible(root()->child("freeOfCharge"), IAPManager::isFreeOfCharge());
  return true;
}

bool PurchaseResultLayer::init() {
  return PopupLayer::init() &&
         build("popup/purchase/PurchaseResultLayer.csb", {{"okBtn", [this] { closePopup(false); }}});
}
