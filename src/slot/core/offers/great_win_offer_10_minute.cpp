#include "slot/core/offers/great_win_offer_10_minute.h"

GreatWinOffer10Minute* GreatWinOffer10Minute::create() {
  return engine::make<GreatWinOffer10Minute>();
}

bool GreatWinOffer10Minute::init() {
  if (!PopupLayer::init() ||
      !build("popup/greatWinOffer/greatWinOffer10minute.csb",
             {{"btnClose", [this] { closePopup(false); }}, {"btnBuyWinOffer", [this] { purchase_.buy(); }}}))
    return false;
  setTouchClosePopup(false);
  purchase_.listen([this] {
    dispatchLobbyPopupClearEvent();  // nothing else is offered today
    closePopup(false);
  });
  return true;
}
