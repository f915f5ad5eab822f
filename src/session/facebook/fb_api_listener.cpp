#include "session/facebook/fb_api_listener.h"

#include <utility>

#include "session/facebook/fb_api.h"

namespace {

std::string takeName(std::string& once, const char* usual) {
  return once.empty() ? usual : std::exchange(once, {});
}

}  // namespace

void FBApiListener::onLogin(bool loggedIn, Text message) {
  FBApi::dispathEvent(takeName(loginEvent_, FBApi::kLogin), !loggedIn, message);
}
void FBApiListener::dispatchShareEvent(int code, Text message) {
  FBApi::dispathEvent(takeName(shareEvent_, FBApi::kShare), code, message);
}
void FBApiListener::onAPI(Text tag, Text answer) {
  FBApi::dispathEvent(tag, 0, answer);
}
void FBApiListener::onPermission(bool granted, Text message) {
  FBApi::dispathEvent(FBApi::kPermission, !granted, message);
}
void FBApiListener::onInviteFriendsResult(bool ok, Text message) {
  FBApi::dispathEvent(FBApi::kInvite, !ok, message);
}
void FBApiListener::onRequestGiftResult(bool ok, Text message) {
  FBApi::dispathEvent(FBApi::kRequest, !ok, message);
}
void FBApiListener::onSendGiftResult(bool ok, Text message) {
  FBApi::dispathEvent(FBApi::kSend, !ok, message);
}
