// Facebook's part of the login: sign in, then ask who that is. Its answers come as events.
#include "base/game_setting.h"
#include "base/numbers.h"
#include "base/system_util.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"
#include "session/login_protocol.h"

namespace {

constexpr char kFacebookFailed[] = "Facebook Login Failed";

FBApi& facebook() {
  return *FBApi::getInstance();
}

void becomeFacebookUser() {
  GameSetting& setting = *GameSetting::getInstance();
  if (!setting.isFacebookUser()) setting.setFacebookUser(true);
}

void sendFBStatError(const std::string& text) {
  jsonw::Document answer;
  jsonw::parse(answer, text);
  const std::string message = jsonw::GetString(answer, "error_message");
  if (message.empty()) return;
  StatManager::logForStat(StatManager::FacebookTrouble, "LoginProtocol||sendFBStatError %s  %s",
                          SystemUtil::getInstance()->getTypeName().c_str(), message.c_str());
}

}  // namespace

void LoginProtocol::loginFacebook() {
  if (facebook().isLoggedIn()) {
    GameUser::getInstance()->clearFacebookUserInfo();
    return facebook().callMeInfo(kProfileAnswer);
  }
  facebook().login(FBApi::kLogin);
}

void LoginProtocol::onFacebookLoginCallback(engine::Event& event) {
  constexpr int kOften = 2, kQuietAfter = -5;  // the third failure is told, then every eighth
  const auto* result = event.data<FacebookResult>();
  if (!result || facebook().isLogoutProcess()) return;
  if (result->code != 0) {
    facebook().logout();
    if (!facebookWanted_) GameSetting::getInstance()->setFacebookUser(false);
    if (background_) return;
    if (facebookFailures_++ >= kOften) {
      facebookFailures_ = kQuietAfter;
      sendFBStatError(result->data);
    }
    return report(-1, FacebookAnswered, kFacebookFailed);
  }
  facebookFailures_ = 0;
  becomeFacebookUser();
  const std::string id = facebook().getUserId();
  if (background_ && !validateUserId(id)) return changeAccount(id);
  GameUser::getInstance()->setUserId(id);
  state_ = FacebookAnswered;
  if (!background_) report(30, state_, nullptr);
  facebook().callMeInfo(kProfileAnswer);
}

void LoginProtocol::changeAccount(const std::string& id) {
  GameUser::getInstance()->setUserId(id);
  GameUser::getInstance()->clearSessionId();
  replaceLoadingScene(false);
}

// The server does not let the stored id in. Whoever chooses Facebook again is asked there who he is.
void LoginProtocol::forgetFacebookUser() {
  facebook().logout();
  GameSetting::getInstance()->setFBUserId("0");
  GameSetting::getInstance()->setFacebookUser(false);
  callbackWebLogin(-1, WebAnswered, kFacebookFailed);
}

void LoginProtocol::onFacebookMeCallback(engine::Event& event) {
  const auto* result = event.data<FacebookResult>();
  if (!result) return;
  const auto failed = [this](const std::string& message) {
    if (!background_) report(-1, ProfileAnswered, message.c_str());
  };
  jsonw::Document profile;
  jsonw::parse(profile, result->data);
  if (result->code != 0 || FBApi::isApiError(result->data)) return failed(kFacebookFailed);
  if (!GameUser::getInstance()->setFacebookUserInfo(profile)) {
    return failed("Facebook Me Json Parsing Error : " + result->data);
  }
  becomeFacebookUser();
  if (!background_) loginWeb();
  FriendManager::getInstance()->loadFriends();  // asks the web server too, so behind the login
  state_ = ProfileAnswered;
  if (!background_) report(50, state_, nullptr);
}

void LoginProtocol::onFacebookMePermissionCallback(int, const std::string&) {
  state_ = PermissionsAnswered;
  if (!background_) report(85, state_, nullptr);
}

bool LoginProtocol::validateUserId(const std::string& id) const {
  if (!facebook().isLoggedIn() || id.empty()) return true;
  return scanNumber<uint64_t>(id).value_or(0) == GameUser::getInstance()->getUserIdULong();
}
