#include "slot/core/offers/great_win_offer_10_minute.h"

#include "slot/core/offers/store_purchase.h"

GreatWinOffer10Minute* GreatWinOffer10Minute::create() {
  return engine::make<GreatWinOffer10Minute>();
}

bool GreatWinOffer10Minute::init() {
  if (!PopupLayer::init() ||
      !build("popup/greatWinOffer/greatWinOffer10minute.csb",
             {{"btnClose", [this] { closePopup(false); }}, {"btnBuyWinOffer", [this] { purchase_.buy(); }}}))
    return false;
  setTouchClosePopup(false);
  engine::setVisible(root()->child("freeOfCharge"), StoreState::ask().freeOfCharge);
  purchase_.listen([this] {
    dispatchLobbyPopupClearEvent();  // nothing else is offered today
    closePopup(false);
  });
  return true;
}
