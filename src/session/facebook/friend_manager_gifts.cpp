// What the game's server knows of the friends: when each got the last gift, and where they are.
#include <algorithm>

#include "base/strings.h"
#include "base/times.h"
#include "model/stat_manager.h"
#include "net/game_web.h"
#include "session/facebook/friend_manager.h"
#include "session/web_request.h"

namespace {

// A member that comes as a text or as a whole number.
std::string textOrNumber(const jsonw::Value& object, const char* name) {
  const jsonw::Value* number = jsonw::getInt64(object, name);
  return number ? std::to_string(number->GetInt64()) : jsonw::GetString(object, name);
}

}  // namespace

bool FriendManager::setFBSendGiftResult(const std::string& requestId, const std::vector<std::string>& recipientIds) {
  std::vector<std::string> ids;
  for (const std::string& batch : recipientIds) splitString(batch, ids, ',');
  std::erase_if(ids, [this](const std::string& id) { return !getFriend(id); });
  if (requestId.empty() || ids.empty()) return false;
  for (const std::string& id : ids) getFriend(id)->setLastGiftTime(static_cast<uint64_t>(getTimeSec()));
  if (WebRequest::requestFriendGiftSend(kGiftSent, ids, requestId)) reported_.push_back(ids);
  return true;
}

void FriendManager::onFriendGiftSendCallback(Answer answer) {
  int sent = 0, failed = 0;
  if (const jsonw::Value* gifts = jsonw::getArray(answer, "body")) {
    for (const jsonw::Value& gift : gifts->GetArray()) {
      ++(jsonw::GetString(gift, "status") == "sent" && !jsonw::GetString(gift, "to").empty() ? sent : failed);
    }
  }
  StatManager::logForStat(StatManager::FriendGiftsSent,
                          "FriendManager::onFriendGiftSendCallback -> Send Gift Success Count : %d, Fail Count : %d",
                          sent, failed);
  if (reported_.empty()) return;
  const std::vector<std::string> recipients = std::move(reported_.front());
  reported_.pop_front();
  if (!GameWeb::isHttpError(answer)) return;
  // The gifts may never have arrived, so they can be sent again; the server drops those that it has already.
  for (const std::string& id : recipients) {
    if (FBUser* user = getFriend(id)) user->setLastGiftTime(0);
  }
  fireCompleteEvent(friends_);
}

void FriendManager::onFriendGiftSentListCallback(Answer answer) {
  const jsonw::Value* gifts = jsonw::getArray(jsonw::getObject(answer, "body"), "gift");
  if (!gifts || jsonw::GetString(jsonw::getObject(answer, "state"), "CODE") != "OK") return;
  for (const jsonw::Value& gift : gifts->GetArray()) {
    FBUser* user = getFriend(textOrNumber(gift, "to"));
    if (!user || (!jsonw::getString(gift, "last") && !jsonw::getInt64(gift, "last"))) continue;
    user->setLastGiftTime(static_cast<uint64_t>(jsonw::GetInt64(gift, "last")));
  }
}

void FriendManager::onSentGiftGetCallback(Answer answer) {
  const jsonw::Value *users = jsonw::getObject(answer, "users"), *now = jsonw::getInt64(answer, "now");
  if (!users || !now || jsonw::GetString(answer, "proto") != "sent-gift") return;
  if (jsonw::GetString(answer, "status") != "ok") return;
  const uint64_t ahead = static_cast<uint64_t>(getTimeSec()) - static_cast<uint64_t>(now->GetInt64());
  for (const auto& member : users->GetObject()) {
    FBUser* user = getFriend(member.name.GetString());
    const uint64_t time = jsonw::amount(member.value).value_or(0);
    if (user && time > 0) user->setLastGiftTime(ahead + time);
  }
}

void FriendManager::onDVFriendListCallback(Answer answer) {
  if (!answer || !answer->IsObject()) return;
  for (const auto& [id, news] : answer->GetObject()) {
    FBUser* user = getFriend(id.GetString());
    if (!user) continue;
    user->setOnLine(jsonw::GetInt(news, "online", user->getOnLine()));
    user->setLogin(jsonw::GetUInt64(news, "login", user->getLogin()));
    if (!jsonw::GetString(news, "coin").empty()) user->setCoin(jsonw::GetUInt64(news, "coin"));
    user->setPlace(jsonw::GetInt(news, "place", user->getPlace()));
    user->setRoomId(jsonw::GetString(news, "roomid", user->getRoomId()));
    user->setLevel(jsonw::GetInt(news, "level", user->getLevel()));
    user->setEnter(jsonw::GetUInt64(news, "enter", user->getEnter()));
  }
}

void FriendManager::onFacebookFqlCallback(int code, const std::string& sentRequests) {
  if (code == 0) setFriendFql(sentRequests);
}

void FriendManager::setFriendFql(const std::string& sentRequests) {
  jsonw::Document answer;
  jsonw::parse(answer, sentRequests);
  const jsonw::Value* requests = jsonw::getArray(answer, "data");
  if (!requests) return;
  for (const jsonw::Value& request : requests->GetArray()) {
    FBUser* user = getFriend(jsonw::GetString(request, "recipient_uid"));
    const jsonw::Value* time = jsonw::getUInt64(request, "created_time");
    if (user && time) user->setLastGiftTime(std::max(user->getLastGiftTime(), time->GetUint64()));
  }
}
