/*
 * Asks whether the player is having fun and, by the answer, opens a second popup with either a
 * thank-you panel or the way to the store. The second popup asks for the gift as soon as it is
 * built, not when a button is pressed, and hears the outcome as an event. The player's rate-us
 * kind and bonus, kept in GameUser, decide what is requested and which text is shown.
 */
#include "bonus/rating_popups.h"

#include "base/game_setting.h"
#include "engine/core/event.h"
#include "engine/core/log.h"
#include "model/game_user.h"
#include "model/gift.h"
#include "model/stat_manager.h"
#include "session/web_request.h"
#include "slot/core/offers/store_purchase.h"
#include "ui/popups.h"
#include "ui/web_pages.h"

namespace {
constexpr int kYes = 3, kNo = 4;  // kinds of the request; the player's kind kYes ends the questions
}  // namespace

bool HavingFunLayer::init() {
  if (!PopupLayer::init() ||
      !build("popup/rateus/HavingFunLayer.csb",
             {{"noBtn", [this] { answer(RateUsLayer::NoFun); }}, {"yesBtn", [this] { answer(RateUsLayer::Fun); }}}))
    return false;
  GameSetting* setting = GameSetting::getInstance();
  // At level 9 this stores 10.
  if (setting->havingFunNoti()) setting->setLastUserLevel(GameUser::getInstance()->getLevel() + 1);  // once a level
  return true;
}

void HavingFunLayer::answer(RateUsLayer::Type type) {
  // The question closes even if the next popup could not be made.
  if (RateUsLayer* next = RateUsLayer::create(type)) {
    switchPopup(next);
    presentPopup(next);
  }
  closePopup(false);
}

bool RateUsLayer::init(Type type) {
  const auto close = [this] { closePopup(false); };
  if (!PopupLayer::init() ||
      !build("popup/rateus/RateUsLayer.csb",
             {{"closeBtn", close}, {"okBtn", close}, {"laterBtn", close}, {"rateusBtn", [this] { touchRateUsBtn(); }}}))
    return false;
  // Listening starts before askForBonus sends the request at the end of init, so the answer finds
  // its handler in place.
  on(WebRequest::kRatingAnswer, [this](engine::Event& e) { onMobileBonusCallback(e.data<jsonw::Document>()); });
  // The bonus is read before the request goes out, so the text tells whether the gift had been
  // given before this popup.
  const bool fun = type == Fun, rewarded = GameUser::getInstance()->getRateUsBonus() != 0;
  const StoreState::Type store = StoreState::ask().type;
  const std::string panel = fun ? "yesFunLayer" : "noFunLayer";
  // Exactly one of the two panels shows, with one of its two texts. A store type other than these
  // three leaves the store texts hidden.
  const std::pair<std::string, bool> shown[] = {
      {"noFunLayer", !fun},
      {"okBtn", !fun},
      {"yesFunLayer", fun},
      {"storeLayer", fun},
      {"rateusBtn", fun},
      {"laterBtn", fun},
      {"storeLayer/playstoreText", store == StoreState::GooglePlay},
      {"storeLayer/appstoreText", store == StoreState::AppStore},
      {"storeLayer/amazonText", store == StoreState::Amazon},
      {panel + "/noText", !rewarded},
      {panel + "/yesText", rewarded},
  };
  for (const auto& [path, on] : shown) engine::setVisible(root()->find(path), on);
  askForBonus(type);
  return true;
}

void RateUsLayer::askForBonus(Type type) {
  GameUser* player = GameUser::getInstance();
  // While no bonus is recorded, both answers send the same kind, kNo. Once it is recorded, only a
  // Fun answer sends anything.
  if (player->getRateUsBonus() == 0) {
    if (WebRequest::reqeustMobileBonus(WebRequest::kRatingAnswer, kNo))
      StatManager::logForStat(StatManager::Rating, "RateUsLayer RateUs_NO Request Succeed");
  } else if (type == Fun) {
    if (WebRequest::reqeustMobileBonus(WebRequest::kRatingAnswer, kYes))
      StatManager::logForStat(StatManager::Rating, "RateUsLayer RateUs_YES Request Succeed");
    // Set without waiting for the answer, and even if the request could not be sent.
    player->setRateUsKind(kYes);
  }
}

void RateUsLayer::touchRateUsBtn() {
  GameUser::getInstance()->setRateUsKind(kYes);
  openStorePage();
}

// A failed request leaves the question, and with it the gift, for the next time.
void RateUsLayer::onMobileBonusCallback(const jsonw::Document* answer) {
  if (!answer) return engine::logf("RateUsLayer::onMobileBonusCallback --> json is null");
  if (!jsonw::getValue(*answer, "retcode")) return;
  GameUser* player = GameUser::getInstance();
  // An answer that carries a retcode gets this far, whatever its value. The gift count needs more:
  // "ok" with a count of 0 returns below without raising the event.
  player->setRateUsKind(kYes);
  player->setRateUsBonus(1);
  const int gifts = jsonw::GetInt(jsonw::getObject(*answer, "giftcount"), "count");
  if (jsonw::GetString(*answer, "retcode") != "ok" || gifts <= 0) return;
  player->setPiluGiftCount(gifts);
  engine::raise(Gift::kCounted);
}
