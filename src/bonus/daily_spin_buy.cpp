// Buying turns of the daily wheel. The store keeps a purchase, and brings it back, until the server has paid its turns.
#include <utility>

#include "bonus/daily_spin_layer.h"
#include "engine/core/event.h"
#include "model/product_catalogue.h"
#include "session/web_request.h"
#include "slot/core/offers/store_purchase.h"
#include "ui/progressing_layer.h"

namespace {

struct Offer {
  const char* button;
  int product;
};
constexpr Offer kOffers[] = {{"btnSpin1", 9500001}, {"btnSpin3", 9500003}, {"btnSpin5", 9500005}};

}  // namespace

bool DailySpin2Layer::setSpinSelect() {
  for (const Offer& offer : kOffers) {
    auto* button = select_->child<engine::Widget>(offer.button);
    if (!button) continue;
    button->onClick([this, &offer](engine::Widget*) { onTouchPaySelectBtn(offer.product); });
    const std::string price =
        ProductCatalogue::getInstance()->getProductPrice(ProductCatalogue::convertProductId(offer.product));
    engine::setText(button->child("price"), "$" + price);
    payButtons_.push_back(button);
  }
  engine::setVisible(select_->child("freeOfCharge"), StoreState::ask().freeOfCharge);
  for (const char* end : {StorePurchase::kEnded, ProgressingLayer::kTimeout}) {
    on(end, [this](engine::Event&) {
      if (buying_) setBuying(false);  // PaidSpins::kBought comes first
    });
  }
  on(PaidSpins::kBought, [this](engine::Event& e) {
    auto* bought = e.data<PaidSpins>();
    if (!bought || bought->taken || busy_) return;
    bought->taken = true;
    requestSpinPay(bought->payId);
  });
  on(WebRequest::kPaidWheelAnswer, [this](engine::Event& e) { onResponsePayData(e.data<jsonw::Document>()); });
  progress_ = ProgressingLayer::over(this);
  return progress_ != nullptr;
}

void DailySpin2Layer::setPayBtnEnable(bool on) {
  for (engine::Widget* button : payButtons_) button->setEnabled(on);
}

void DailySpin2Layer::setBuying(bool on) {
  buying_ = on;
  progress_->setVisible(on);
  setPayBtnEnable(!on);
}

void DailySpin2Layer::onTouchPaySelectBtn(int product) {
  StorePurchase purchase{.productId = ProductCatalogue::convertProductId(product)};
  setBuying(true);
  engine::raise(StorePurchase::kEvent, purchase);
  if (!purchase.taken) setBuying(false);
}

void DailySpin2Layer::requestSpinPay(const std::string& payId) {
  payId_ = payId;
  setBuying(false);
  initDailySpinUI();
  progress_->setVisible(true);
  if (WebRequest::requestDailySpinPay(payId)) return;
  timers().once("not sent", 0, [this](float) { giveUp("Payment failed."); });  // it may not be on stage yet
}

void DailySpin2Layer::onResponsePayData(const jsonw::Document* answer) {
  if (payId_.empty()) return;
  PaidSpins paid{.payId = std::exchange(payId_, {})};
  progress_->setVisible(false);
  if (!answer) return giveUp("Json parsing error.");
  if (!setDailySpinPayData(*answer)) return giveUp("Payment failed.");
  engine::raise(PaidSpins::kPaidOut, paid);
  if (dailySpinPay_.totalPay == 0 || dailySpinPay_.pays.empty()) return giveUp("You’ve already claimed this reward.");
  startRun();
}
