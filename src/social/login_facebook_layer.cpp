#include "social/login_facebook_layer.h"

#include "base/numbers.h"
#include "base/sound_manager.h"
#include "model/game_user.h"
#include "net/game_web.h"
#include "session/facebook/fb_api.h"
#include "session/login_protocol.h"
#include "session/web_request.h"
#include "slot/core/room/unseen_win.h"
#include "ui/message_layer.h"

namespace {
constexpr char kLoginEvent[] = "FB::LOGIN::CHECK::EVENT", kMergeEvent[] = "userMergeEvent";

// Not every server tells a status with its consent.
bool isConsent(const jsonw::Document* answer) {
  return !GameWeb::isHttpError(answer) && answer->IsObject() && !answer->ObjectEmpty() &&
         jsonw::GetString(answer, "status") != "fail";
}
}  // namespace

bool LoginFacebookLayer::init() {
  if (!PopupLayer::init() || !build("popup/login/LoginFacebookLayer.csb",
                                    {{"okBtn", [this] { touchOkBtn(); }}, {"cancelBtn", [this] { closePopup(); }}}))
    return false;
  on(kMergeEvent, [this](engine::Event& e) { onUserMergeCallback(e.data<jsonw::Document>()); });
  on(kLoginEvent, [this](engine::Event& e) { onFacebookLoginCallback(e.data<FacebookResult>()); });
  return true;
}

void LoginFacebookLayer::touchOkBtn() {
  if (std::exchange(asked_, true)) return;
  FBApi::getInstance()->isLoggedIn() ? requestMerge() : FBApi::getInstance()->login(kLoginEvent);
}

void LoginFacebookLayer::onFacebookLoginCallback(const FacebookResult* result) {
  if (!result) return closePopup();
  result->code == 0 && FBApi::getInstance()->isLoggedIn() ? requestMerge() : fail();
}

void LoginFacebookLayer::requestMerge() {
  if (!WebRequest::requestMerge(FBApi::getInstance()->getUserId(), kMergeEvent)) closePopup();
}

void LoginFacebookLayer::onUserMergeCallback(const jsonw::Document* answer) {
  if (!asked_) return;  // meant for an offer that was cancelled
  if (isConsent(answer)) {
    const std::string id = FBApi::getInstance()->getUserId();
    if (jsonw::GetString(answer, "status") == "ok") {
      moveUnseenWin(scanNumber<uint64_t>(id).value_or(0));
      GameUser::getInstance()->moveNewVipClass(id);
    }
    return reconnectFacebookUser();
  }
  FBApi::getInstance()->logout();
  fail();
}

void LoginFacebookLayer::reconnectFacebookUser() {
  SoundManager::getInstance()->stopAllEffect();
  SoundManager::getInstance()->stopBGM();
  LoginProtocol::getInstance()->reconnectFacebookUser();
  LoginProtocol::getInstance()->replaceLoadingScene(false);
}

void LoginFacebookLayer::fail() {
  showMessage("Facebook login failed.\nPlease try again later.");
  closePopup();
}
