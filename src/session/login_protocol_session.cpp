// The ways out of a session, and the VIP record that is asked for in the middle of one.
#include "base/game_setting.h"
#include "base/times.h"
#include "model/game_user.h"
#include "net/game_web.h"
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"
#include "session/login_protocol.h"
#include "session/request_manager.h"
#include "session/slot_request.h"
#include "session/web_request.h"

namespace {
constexpr int kVipPatience = 10;  // seconds
}  // namespace

bool LoginProtocol::disconnect(bool, bool report) {
  return RequestManager::getInstance()->disconnect(report);
}

void LoginProtocol::dropSessions() {
  RequestManager::getInstance()->disconnect(false);
  SlotRequest::getInstance()->logout();
}

void LoginProtocol::clearSessionLoginInfo() {
  timers_.cancelAll();
  progress_ = nullptr;
  void_ = open_;  // whatever these logins bring, it is not for the next player
  loggedIn_ = facebookWanted_ = background_ = false;
  vipAsked_ = 0;
  facebookFailures_ = 0;
  state_ = NotStarted;
  GameUser::getInstance()->clear();
}

void LoginProtocol::logout() {
  FBApi::getInstance()->logout();
  FriendManager::getInstance()->logout();
  GameSetting::getInstance()->setFBUserId("0");
  clearSessionLoginInfo();
  clearRewardJson();
  linkQuery_.clear();
  GameUser::getInstance()->logout();
  dropSessions();
}

void LoginProtocol::reconnectFacebookUser() {
  clearSessionLoginInfo();
  GameUser::getInstance()->reconnectFacebookUser();
  dropSessions();
  clearRewardJson();
  linkQuery_.clear();
}

void LoginProtocol::replaceLoadingScene(bool choice) {
  FriendManager::getInstance()->logout();
  clearSessionLoginInfo();
  dropSessions();
  engine::raise(kReplaceScene, choice);
}

void LoginProtocol::scheduleVIPInfo() {
  const VIP* vip = GameUser::getInstance()->getVIP();
  const int64_t now = getTimeSec();
  if (!vip || !vip->isCouponExpired() || !loggedIn_ || now - vipAsked_ < kVipPatience) return;
  if (WebRequest::requestVIPInfo(kVIPAnswer, "vipinfo")) vipAsked_ = now;
}

void LoginProtocol::onVIPInfoCallback(engine::Event& event) {
  vipAsked_ = 0;
  const auto* answer = event.data<jsonw::Document>();
  if (!GameWeb::isHttpError(answer)) GameUser::getInstance()->setVIP(answer, false);
}
