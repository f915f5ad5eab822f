// Facebook's part of the login: sign in, then ask who that is. Its answers come as events.
#include "base/game_setting.h"
#include "base/numbers.h"
#include "base/system_util.h"
#include "engine/io/files.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "platform/platform.h"
#include "session/facebook_result.h"
#include "session/login_protocol.h"

namespace {

constexpr char kFailed[] = "Facebook Login Failed", kProfileEvent[] = "FB::EVENT::ME";
constexpr int kStatFacebook = 63;

platform::Social& facebook() {
  return *platform::services().social;
}

void askProfile() {
  facebook().graph("/me", "GET", {{"fields", "first_name,last_name,name,id,gender,locale,picture"}}, kProfileEvent);
}

void becomeFacebookUser() {
  GameSetting& setting = *GameSetting::getInstance();
  if (!setting.isFacebookUser()) setting.setFacebookUser(true);
}

bool isError(const std::string& text, const jsonw::Document& answer) {
  return text.empty() || jsonw::getString(answer, "code");
}

void sendFBStatError(const std::string& text) {
  jsonw::Document answer;
  jsonw::parse(answer, text);
  const std::string message = jsonw::GetString(answer, "error_message");
  if (message.empty()) return;
  StatManager::logForStat(kStatFacebook, "LoginProtocol||sendFBStatError %s  %s",
                          SystemUtil::getInstance()->getTypeName().c_str(), message.c_str());
}

void tell(const std::string& event, int code, std::string data) {
  FacebookResult result{code, std::move(data)};
  if (!event.empty()) engine::raise(event, result);
}

}  // namespace

// Only what a login needs. Who wants more of the service takes this place, and raises these events too.
void LoginProtocol::listenToFacebook() {
  platform::Social::Listener answers;
  answers.login = [](bool in, std::string message) { tell("FB::EVENT::LOGIN", in ? 0 : 1, std::move(message)); };
  answers.graph = [](const std::string& tag, std::string answer) { tell(tag, 0, std::move(answer)); };
  facebook().listen(std::move(answers));
}

void LoginProtocol::loginFacebook() {
  if (facebook().loggedIn()) {
    GameUser::getInstance()->clearFacebookUserInfo();
    return askProfile();
  }
  facebookLeaving_ = false;
  facebook().login();
}

void LoginProtocol::onFacebookLoginCallback(engine::Event& event) {
  constexpr int kOften = 2, kQuietAfter = -5;  // the third failure is told, then every eighth
  const auto* result = event.data<FacebookResult>();
  if (!result || facebookLeaving_) return;
  if (result->code != 0) {
    facebookLeaving_ = true;
    facebook().logout();
    if (!facebookWanted_) GameSetting::getInstance()->setFacebookUser(false);
    if (background_) return;
    if (facebookFailures_++ >= kOften) {
      facebookFailures_ = kQuietAfter;
      sendFBStatError(result->data);
    }
    return report(-1, FacebookAnswered, kFailed);
  }
  facebookFailures_ = 0;
  becomeFacebookUser();
  const std::string id = facebook().userId();
  if (background_ && !validateUserId(id)) return changeAccount(id);
  GameUser::getInstance()->setUserId(id);
  state_ = FacebookAnswered;
  if (!background_) report(30, state_, nullptr);
  askProfile();
}

void LoginProtocol::changeAccount(const std::string& id) {
  GameUser::getInstance()->setUserId(id);
  GameUser::getInstance()->clearSessionId();
  replaceLoadingScene(false);
}

void LoginProtocol::onFacebookMeCallback(engine::Event& event) {
  const auto* result = event.data<FacebookResult>();
  if (!result) return;
  const auto failed = [this](const std::string& message) {
    if (!background_) report(-1, ProfileAnswered, message.c_str());
  };
  jsonw::Document profile;
  jsonw::parse(profile, result->data);
  if (result->code != 0 || isError(result->data, profile)) return failed(kFailed);
  if (!GameUser::getInstance()->setFacebookUserInfo(profile)) {
    return failed("Facebook Me Json Parsing Error : " + result->data);
  }
  becomeFacebookUser();
  engine::raise(kLoadFriends);
  if (!background_) loginWeb();
  state_ = ProfileAnswered;
  if (!background_) report(50, state_, nullptr);
}

void LoginProtocol::onFacebookMePermissionCallback(int, const std::string&) {
  state_ = PermissionsAnswered;
  if (!background_) report(85, state_, nullptr);
}

bool LoginProtocol::validateUserId(const std::string& id) const {
  if (!facebook().loggedIn() || id.empty()) return true;
  return scanNumber<uint64_t>(id).value_or(0) == GameUser::getInstance()->getUserIdULong();
}
