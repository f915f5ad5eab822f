#include "social/fb_gift_layer.h"

#include "base/numbers.h"
#include "base/strings.h"
#include "model/game_user.h"
#include "model/gift.h"
#include "session/login_protocol.h"
#include "session/web_request.h"
#include "ui/fit_text.h"

bool FBGiftLayer::init(const jsonw::Value& answer) {
  constexpr float kMessageRoom = 96, kMessagePx = 25;
  engine::Node *coin = nullptr, *gem = nullptr;
  engine::Label* reward = nullptr;
  engine::Text* message = nullptr;
  if (!jsonw::getString(answer, "reward_kind") || !jsonw::getInt64(answer, "reward_plid") ||
      !jsonw::getString(answer, "reward_plname") || !jsonw::getInt64(answer, "reward_pay"))
    return false;
  if (!PopupLayer::init() || !build("popup/gift/FBGiftLayer.csb", {{"reward_kind_coin", coin},
                                                                   {"reward_kind_gem", gem},
                                                                   {"reward", reward},
                                                                   {"giftMessage", message, NodeSlot::Optional},
                                                                   {"okBtn", [this] { onTouchOkBtn(); }}}))
    return false;
  const bool inGems = jsonw::GetString(answer, "reward_kind") == "gem";
  coin->setVisible(!inGems);
  gem->setVisible(inGems);
  reward->setText(getCurrencyString(jsonw::GetUInt64(answer, "reward_pay"), inGems ? nullptr : "$"));
  std::string text = jsonw::GetString(answer, "reward_msg2");
  replaceStr(text, "<br>", "\n");
  if (message) fitText(message, text, kMessageRoom, kMessagePx);
  engine::setVisible(message, !text.empty());
  return true;
}

void FBGiftLayer::onTouchOkBtn() {
  GameUser::getInstance()->increasePiluGiftCount();
  engine::raise(Gift::kCounted);
  WebRequest::requestPiluMsg("allcount", "get", Gift::kServerCount,
                             "");  // the lobby may have counted this gift already
  LoginProtocol::getInstance()->clearRewardJson();
  closePopup();
}
