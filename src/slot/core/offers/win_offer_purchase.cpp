#include "slot/core/offers/win_offer_purchase.h"

#include "model/game_user.h"
#include "model/iap_result.h"
#include "model/stat_manager.h"
#include "slot/core/offers/store_purchase.h"
#include "ui/progressing_layer.h"

void WinOfferPurchase::listen(std::function<void()> bought) {
  bought_ = std::move(bought);
  popup_.on(StorePurchase::kEnded, [this](engine::Event& event) { ended(event); });
}

bool WinOfferPurchase::buy() {
  if (progress_ && progress_->visible()) return false;
  const std::string& product = GameUser::getInstance()->getGreatWinOffer().productId;
  if (!progress_) progress_ = ProgressingLayer::over(&popup_);
  engine::setVisible(progress_, true);
  StorePurchase purchase{.productId = product};
  engine::raise(StorePurchase::kEvent, purchase);
  if (purchase.taken)
    StatManager::logForStat(StatManager::Purchase, "VIPBuyBase2Layer::WinOffer -> PID(%s)", product.c_str());
  else
    engine::setVisible(progress_, false);
  return purchase.taken;
}

void WinOfferPurchase::ended(engine::Event& event) {
  engine::setVisible(progress_, false);
  const auto* result = event.data<IAPResult>();
  if (result && result->resultCode == 0) bought_();
}
