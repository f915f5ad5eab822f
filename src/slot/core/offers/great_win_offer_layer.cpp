#include "slot/core/offers/great_win_offer_layer.h"

#include "base/numbers.h"
#include "base/times.h"
#include "model/game_user.h"
#include "model/product_catalogue.h"
#include "slot/core/offers/store_purchase.h"

namespace {
constexpr char kTimer[] = "remaintime", kCloseTimer[] = "close";
}

GreatWinOfferLayer* GreatWinOfferLayer::create(float patience) {
  return engine::make<GreatWinOfferLayer>(patience);
}

bool GreatWinOfferLayer::init(float patience) {
  engine::Label* text = nullptr;
  const auto buy = [this] {
    if (purchase_.buy()) timers().cancel(kCloseTimer);  // it stays open from now on
  };
  if (!PopupLayer::init() ||
      !build("popup/greatWinOffer/greatWinOfferLayer.csb", {{"txtAfterCoin", text},
                                                            {"txtBeforeCoin", text},
                                                            {"txtVipPoint", text},
                                                            {"txtBuyPrice", text},
                                                            {"txtRemainTime", text},
                                                            {"btnClose", [this] { closePopup(false); }},
                                                            {"btnBuy", buy}}))
    return false;
  setTouchClosePopup(false);
  engine::setVisible(root()->child("freeOfCharge"), StoreState::ask().freeOfCharge);
  purchase_.listen([this] { closePopup(false); });
  timers().once(kCloseTimer, patience, [this](float) { closePopup(false); });
  return true;
}

bool GreatWinOfferLayer::setData() {
  const GreatWinOffer& offer = GameUser::getInstance()->getGreatWinOffer();
  if (!ProductCatalogue::getInstance()->getIAPResource(offer.productId)) return false;
  engine::setText(root()->child("txtBeforeCoin"), getCurrencyString(offer.coinOrigin));
  engine::setText(root()->child("txtAfterCoin"), getCurrencyString(offer.payCoin));
  engine::setText(root()->child("txtVipPoint"), std::to_string(offer.vipPoint));
  engine::setText(root()->child("txtBuyPrice"), "$" + offer.amountUSD);
  showRemainTime();
  timers().every(kTimer, 1, [this](float) { showRemainTime(); });
  return true;
}

void GreatWinOfferLayer::showRemainTime() {
  engine::setText(root()->child("txtRemainTime"), getTimeString(GameUser::getInstance()->remainGreatWinOfferTime()));
}
