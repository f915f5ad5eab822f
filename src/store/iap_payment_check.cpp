#include "store/iap_payment_check.h"

#include <algorithm>

#include "base/times.h"
#include "model/analytics_events.h"
#include "model/game_db.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "net/game_web.h"
#include "session/web_mobile_info_parser.h"
#include "session/web_request.h"
#include "slot/core/offers/store_purchase.h"
#include "store/iap_manager.h"
#include "store/purchase_popups.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

constexpr char kAnswer[] = "DVWebVerifyReceiptEvent";
constexpr char kQueue[] = "PayProcessingTimer", kWait[] = "RequestTimeoutTimer", kAgain[] = "PayCheckTimer";
constexpr float kPatience = 60, kRepeat = 8;  // seconds
constexpr int kProgress = 90, kTrouble = 91;  // kinds of log lines
constexpr int kWinOffer = 9;                  // product type

IAPManager& store() {
  return *IAPManager::getInstance();
}
ParentScene* scene() {
  return SceneResource::getInstance()->getCurrentScene();
}

// Offers that the answer does not name any more have ended.
void readPlayer(const jsonw::Document& answer) {
  GameUser& player = *GameUser::getInstance();
  if (const jsonw::Value* vip = jsonw::getObject(answer, "vip")) player.setVIP(vip, false);
  if (const jsonw::Value* deal = jsonw::getArray(answer, "deal"); deal && player.getVIP()) {
    player.getVIP()->setDealInfo(deal);
  }
  player.setCoin2X(jsonw::getArray(answer, "coin2x"));
  if (jsonw::getValue(answer, "storetab")) player.setStoreTap(jsonw::GetInt(answer, "storetab"));
  if (jsonw::getValue(answer, "firstPurchase")) {
    player.setStartPackTime(getTimeSec(), jsonw::GetInt(answer, "firstPurchase"));
  }
  if (const jsonw::Value* items = jsonw::getObject(answer, "coinshop_items")) player.setCoinShopItems(items);
  if (const jsonw::Value* items = jsonw::getObject(answer, "gemshop_items")) player.setGemShopItems(items);
  player.setMvpInfo(jsonw::getObject(answer, "mvpshop_items"), true);
  player.setStepUpInfo(jsonw::getObject(answer, "stepup"), true);
}

IAPPaymentCheck::NextPopup nextPopup() {
  GameUser& player = *GameUser::getInstance();
  if (player.isNewMvp()) return IAPPaymentCheck::NewMvp;
  if (player.isNewStepUp()) return IAPPaymentCheck::NewStepUp;
  if (player.isChangeVipClass()) {
    player.clearChangeVipClass();
    return IAPPaymentCheck::VipClassChanged;
  }
  return player.isVipClassUp() ? IAPPaymentCheck::VipClassUp : IAPPaymentCheck::None;
}

}  // namespace

IAPPaymentCheck::IAPPaymentCheck() {
  listeners_.on(kAnswer, [this](engine::Event& event) { onPayReceiptResult(event); });
  listeners_.on(ParentScene::kEntered, [this](engine::Event&) {
    if (GameUser::getInstance()->getPlace() == 0) restore();
  });
  timers_.every(kQueue, 1, [this](float) { onProcessReceiptQueueCallback(); });
}

IAPPaymentCheck::~IAPPaymentCheck() = default;

void IAPPaymentCheck::restore() {
  if (!purchase_) store().getRestorePurchase();
}

void IAPPaymentCheck::onProcessReceiptQueueCallback() {
  if (purchase_) return;
  std::optional<IAPResult> next = store().takePayResult();
  if (!next) return;
  if (next->resultCode != 0 || next->productId.empty()) return engine::raise(StorePurchase::kEnded, *next);
  begin(std::move(*next));
}

void IAPPaymentCheck::begin(IAPResult purchase) {
  purchase_ = std::move(purchase);
  retry_ = 0;
  elapsed_ = 0;
  ended_.erase(purchase_->orderId);
  if (purchase_->receipt.empty()) return completeState(PurchaseLayer::createFailed());
  if (PurchasingLayer* overlay = PurchasingLayer::create(store().getRestoring())) {
    overlay_ = overlay;
    presentPopup(overlay);
  }
  timers_.every(kWait, 1, [this](float elapsed) { onRequestTimeoutCallback(elapsed); });
  timers_.every(kAgain, kRepeat, [this](float) { ask(); });
  ask();
}

void IAPPaymentCheck::ask() {
  const IAPResult& p = *purchase_;
  WebRequest::requestVerifyReceipt(p.productId, p.price, p.receipt, p.orderId, p.couponKind, p.couponPer, kAnswer);
  StatManager::logForStat(kProgress,
                          "IAPPaymentCheck||onVerifyReceiptForServer  ProductId(%s)| TransactionId(%s)| RetryCount(%d)",
                          p.productId.c_str(), p.orderId.c_str(), ++retry_);
}

// The store still holds the purchase, so a later visit to the lobby checks it again.
void IAPPaymentCheck::onRequestTimeoutCallback(float elapsed) {
  elapsed_ += elapsed;
  if (PurchasingLayer* overlay = overlay_.get()) overlay->setProgress(elapsed_ / kPatience * 100);
  if (elapsed_ < kPatience) return;
  StatManager::logForStat(kTrouble, "IAPPaymentCheck::onRequestTimeoutCallback -> Request Timeout : %s",
                          purchase_->productId.c_str());
  completeState(PurchaseLayer::createFailed());
}

void IAPPaymentCheck::onPayReceiptResult(engine::Event& event) {
  const auto* answer = event.data<jsonw::Document>();
  if (!purchase_ || GameWeb::isHttpError(answer)) return;  // asked again soon
  if (ended_.contains(jsonw::GetString(*answer, "transaction_id"))) return;
  const std::string state = jsonw::GetString(*answer, "retcode");
  if (state == "completed") return completed(*answer);
  StatManager::logForStat(kTrouble, "IAPPaymentCheck::checkPurchaseResult -> %s = %s",
                          state == "paid" ? "(Already Paid)" : "Not Found Purchase Receipt",
                          purchase_->productId.c_str());
  if (state != "paid") return;
  store().finishTransaction(*purchase_);
  WebRequest::requestUserInfo();  // the answer that told the new balance was lost
  completeState(PurchaseResultLayer::create());
}

void IAPPaymentCheck::completed(const jsonw::Document& answer) {
  readPlayer(answer);
  store().finishTransaction(*purchase_);
  IAPManager::sendLogPurchase(*purchase_, jsonw::GetInt(answer, "test") != 0);
  if (purchase_->type == kWinOffer) endWinOffer();
  GameUser::getInstance()->setAllinKey(0);
  GameUser::getInstance()->increasePayment();
  const PurchasePay pay{.userCoin = jsonw::amount(answer, "usercoin").value_or(GameUser::getInstance()->getCoin()),
                        .coin = jsonw::amount(answer, "paycoin").value_or(0),
                        .gem = jsonw::amount(answer, "gem").value_or(0),
                        .next = nextPopup()};
  StatManager::logForStat(kProgress,
                          "IAPPaymentCheck::checkPurchaseResult -> (Completed) TranscationId = %s | ProductId = %s | "
                          "PayCoin = %llu | PayGem = %llu",
                          purchase_->orderId.c_str(), purchase_->productId.c_str(),
                          static_cast<unsigned long long>(pay.coin), static_cast<unsigned long long>(pay.gem));
  PopupLayer* outcome = nullptr;
  pay.coin > 0 && pay.gem > 0 ? outcome = PurchaseDealLayer::create(pay) : outcome = PurchaseLayer::create(pay);
  completeState(outcome);
}

void IAPPaymentCheck::endWinOffer() const {
  GameUser::getInstance()->setGreatWinOfferTime(getTimeSec(), 0);
  engine::raise("winoffer_purchase_success");
  std::string price = purchase_->price;
  std::replace(price.begin(), price.end(), '.', '_');
  FBEvent::logEvent("m_WinOffer_" + price);
}

void IAPPaymentCheck::completeState(PopupLayer* outcome) {
  presentPopup(outcome);
  if (PurchasingLayer* overlay = overlay_.get()) overlay->closePopup(true);
  timers_.cancel(kWait);
  timers_.cancel(kAgain);
  IAPResult done = std::move(*purchase_);
  purchase_.reset();
  ended_.insert(done.orderId);
  GameDB::getInstance()->deletePayment(done.orderId);
  if (ParentScene* current = scene()) current->refreshVIPCoupon();
  engine::raise(StorePurchase::kEnded, done);
}
