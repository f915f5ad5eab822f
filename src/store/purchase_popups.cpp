#include "store/purchase_popups.h"

#include "base/numbers.h"
#include "engine/anim/action.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "store/iap_manager.h"
#include "store/iap_payment_check.h"
#include "store/shop_popup.h"
#include "ui/gains.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

namespace act = engine::act;

std::weak_ptr<int64_t> bonusToCome;  // of a new VIP class, while an offer is open

// The popup brings the bonus itself, though the balance holds it already.
void tellNewClass(const Balance::Held& bonus) {
  Balance::release(bonus);  // or what the popup holds would be missing twice
  openPopup("vipCong");
}

void logStoreAnswer(const char* popup) {
  const IAPManager& store = *IAPManager::getInstance();
  StatManager::logForStat(StatManager::Purchase, "%s::setPurchaseData -> ret (%d) pid (%s) price (%s) coupon (%d) ",
                          popup, store.getResultCode(), store.getProductId().c_str(), store.getPrice().c_str(),
                          store.getCouponPer());
}

void collect(const PurchasePay& pay) {
  ParentScene* scene = SceneResource::getInstance()->getCurrentScene();
  if (!scene) return;
  GameUser& player = *GameUser::getInstance();
  for (const Balance::Held& held : {pay.heldCoins, pay.heldBonus}) Balance::release(held);
  Balance::Held bonus;
  if (player.isChangeVipClass()) bonus = player.coins().hold(player.getVIP()->getStatusBonus());
  collectCoins(pay.heldCoins);
  collectGems(pay.heldGems);
  scene->setTopBuyButtonChange();
  if (pay.next >= IAPPaymentCheck::NewStepUp) {  // it goes first; a purchase that it brings tells of the class
    bonusToCome = bonus;
    openPopup(pay.next == IAPPaymentCheck::NewMvp ? "mvp" : "stepUp", {}, [bonus](int result) {
      if (result != ShopPopup::kBought && GameUser::getInstance()->isChangeVipClass()) tellNewClass(bonus);
    });
  } else if (bonus) {
    tellNewClass(bonus);
  } else if (pay.next == IAPPaymentCheck::VipClassUp) {
    openPopup("vipGradeRise");
  }
}

}  // namespace

Balance::Held heldClassBonus() {
  return bonusToCome.lock();
}

bool PurchasingLayer::init() {
  if (!PopupLayer::init() || !build("popup/purchase/PurchasingLayer.csb",
                                    {{"processBg", process_}, {"restoreBg", restore_}, {"loadingBar", bar_}}))
    return false;
  setState(Process);
  setProgress(0);
  setVisible(false);
  return true;
}

void PurchasingLayer::setState(State state) {
  process_->setVisible(state == Process);
  restore_->setVisible(state == Restore);
}

void PurchasingLayer::showPopup(engine::Node*, float) {
  shown_ = true;
  stopActions();
  setVisible(true);  // but too small to see: it takes the touches from now on
  setScale(0);
  run(act::seq({act::delay(0.1f), act::scaleTo(0, 0.1f), act::scaleTo(0.2f, 1)}));
}

void PurchasingLayer::closePopup(bool) {
  if (!std::exchange(shown_, false)) return;
  stopActions();
  if (scale().x < 1) return setVisible(false);  // the answer came before it had grown
  run(act::seq({act::scaleTo(0.1f, 0.7f), act::scaleTo(0.1f, 0.1f), act::hide()}));
}

void PurchasingLayer::setProgress(float percent) {
  bar_->setPercent(percent);
}

bool PurchaseLayer::init(const PurchasePay* pay) {
  setOnEnter([] {
    StatManager::logForStat(StatManager::Purchase, "PurchaseLayer::onEnterCallback -> PurchaseLayer Popup Visible");
  });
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
      {"amountText", bought},  {"completeCoinImg", bought && pay->coin > 0},
      {"piluBtn", !bought},    {"completeGemImg", onlyGems},
      {"failBuyImg", !bought}, {"freeOfCharge", bought && IAPManager::isFreeOfCharge()},
      {"failMsgText", !bought}};
  for (const auto& [name, shown] : parts) engine::setVisible(root()->child(name), shown);
  const PurchasePay told = pay ? *pay : PurchasePay();
  logStoreAnswer("PurchaseLayer");
  StatManager::logForStat(
      StatManager::Purchase, "PurchaseLayer::setPurchaseData -> TYPE : %d , ResultCode : %d , Coin : %lld , Pay : %lld",
      onlyGems ? 6 : 0, !bought, static_cast<long long>(told.userCoin), static_cast<long long>(told.coin));
  if (pay) amount->setText(getCurrencyString(onlyGems ? pay->gem : pay->coin));
  amount->setColor(onlyGems ? engine::Color{255, 216, 233} : engine::Color{255, 255, 200});
  return true;
}

bool PurchaseDealLayer::init(const PurchasePay& pay) {
  setOnEnter([] {
    StatManager::logForStat(StatManager::Purchase, "PurchaseDealLayer::onEnterCallback -> PurchaseLayer Popup Visible");
  });
  engine::Label *coins = nullptr, *gems = nullptr;
  const auto ok = [this, pay] {
    collect(pay);
    closePopup(false);
  };
  if (!PopupLayer::init() ||
      !build("popup/purchase/PurchaseDealLayer.csb", {{"okBtn", ok}, {"coinText", coins}, {"gemText", gems}}))
    return false;
  logStoreAnswer("PurchaseDealLayer");
  StatManager::logForStat(
      StatManager::Purchase,
      "PurchaseDealLayer::setPurchaseData -> Coin: %lld , PayCoin: %lld , Cash: %lld , PayCash: %lld",
      static_cast<long long>(pay.userCoin), static_cast<long long>(pay.coin), static_cast<long long>(pay.userGem),
      static_cast<long long>(pay.gem));
  coins->setText(getCurrencyString(pay.coin));
  gems->setText(getCurrencyString(pay.gem));
  engine::setVisible(root()->child("freeOfCharge"), IAPManager::isFreeOfCharge());
  return true;
}

bool PurchaseResultLayer::init(int next) {
  const auto ok = [this, pay = PurchasePay{.next = next, .heldBonus = heldClassBonus()}] {
    collect(pay);
    closePopup(false);
  };
  return PopupLayer::init() && build("popup/purchase/PurchaseResultLayer.csb", {{"okBtn", ok}});
}
