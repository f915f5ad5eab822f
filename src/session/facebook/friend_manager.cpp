// The two lists: from Facebook, or from the day's file.
#include "session/facebook/friend_manager.h"

#include "base/times.h"
#include "engine/core/log.h"
#include "engine/io/files.h"
#include "model/game_user.h"
#include "session/facebook/fb_api.h"
#include "session/web_request.h"

namespace {

constexpr char kFriendPage[] = "FB::EVENT::FRIEND", kInvitablePage[] = "FB::EVENT::INVITABLE";
constexpr char kSentList[] = "event_friend_gift_sent_list";

FBApi& facebook() {
  return *FBApi::getInstance();
}

}  // namespace

FriendManager::FriendManager() {
  const auto on = [this]<class Data>(const char* event, void (FriendManager::*read)(const Data*)) {
    listeners_.on(event, [this, read](engine::Event& e) { (this->*read)(e.data<Data>()); });
  };
  on("friends", &FriendManager::onDVFriendListCallback);
  on("sent_gift_get_event", &FriendManager::onSentGiftGetCallback);
  on(kSentList, &FriendManager::onFriendGiftSentListCallback);
  on(kGiftSent, &FriendManager::onFriendGiftSendCallback);
  on(kFriendPage, &FriendManager::onFriendCallback);
  on(kInvitablePage, &FriendManager::onFBInviteCallback);
  on(FBApi::kGiftList, &FriendManager::onFBGiftCallback);
}

FBUser* FriendManager::People::find(const std::string& id) const {
  const auto found = byId.find(id);
  return found == byId.end() ? nullptr : found->second.get();
}

int FriendManager::getFriendCount() const {
  if (friendCount_ > 0) return friendCount_;
  return friends_.state == People::NotLoaded ? GameUser::getInstance()->getBuddyCount() : 0;
}

void FriendManager::clearFriendView() {
  for (const People* people : {&friends_, &invites_}) {
    for (const auto& user : people->list) user->setChecked(false);
  }
}

void FriendManager::logout() {
  for (const bool invite : {false, true}) {
    if (engine::files().exists(getCacheFileName(invite))) engine::files().removeFile(getCacheFileName(invite));
  }
  clear();
}

void FriendManager::clear() {
  friends_ = invites_ = {};
  friendCount_ = 0;
}

void FriendManager::fireCompleteEvent(const People& people) {
  engine::raise(&people == &friends_ ? kListEvent : kInviteListEvent);
}

bool FriendManager::parseFBData(const std::string& text, FBUser::List& list, bool isFriendList) {
  jsonw::Document answer;
  jsonw::parse(answer, text);
  const jsonw::Value* data = jsonw::getArray(answer, "data");
  if (!data || FBApi::isApiError(answer)) return false;
  friendCount_ = jsonw::GetInt(jsonw::getObject(answer, "summary"), "total_count", friendCount_);
  for (const jsonw::Value& element : data->GetArray()) {
    FBUser* user = FBUser::create(element, true, false);
    if (!user) continue;
    list.emplace_back(user);
    (isFriendList ? friends_ : invites_).byId[user->getId()] = user;
  }
  cursor_ = isFriendList ? FBApi::afterCursor(answer) : "";
  return true;
}

// ---- Friends who play

bool FriendManager::loadFriends() {
  if (friends_.state == People::Finished) fireCompleteEvent(friends_);
  if (friends_.state != People::NotLoaded) return true;
  if (!facebook().hasFacebookPermission(FBApi::kUserFriends)) return false;
  friends_ = {People::Loading};
  friendCount_ = 0;
  const std::string kept = loadFriendCache();
  kept.empty() ? facebook().callMeFriendList(kFriendPage, "") : setFriendList(kept);
  return true;
}

void FriendManager::onFriendCallback(const FacebookResult* result) {
  if (friends_.state == People::NotLoaded) return;  // asked for a player who has signed out since
  setFriendList(result && result->code == 0 ? result->data : "");
}

void FriendManager::setFriendList(const std::string& page) {
  cursor_.clear();
  const size_t before = friends_.list.size();
  const bool read = parseFBData(page, friends_.list, true);
  if (friends_.list.size() > before) requestFriendInfo();
  if (!cursor_.empty()) {
    facebook().callMeFriendList(kFriendPage, cursor_);
    return fireCompleteEvent(friends_);
  }
  friends_.state = People::Finished;
  if (read) writeFriendCache();
  if (read && GameUser::getInstance()->getBuddyCount() != getActiveFriendCount()) {
    GameUser::getInstance()->setBuddyCount(getActiveFriendCount());
    WebRequest::requestUpdateUserInfo();
  }
  fireCompleteEvent(friends_);
}

void FriendManager::requestFriendInfo() {
  WebRequest::requestFriendGiftSentList(kSentList);
  facebook().callGiftList(FBApi::kGiftList, "");
}

// Gifts come through the game's server; Facebook's own copies are deleted unread.
void FriendManager::onFBGiftCallback(const FacebookResult* result) {
  if (!result || result->code != 0) return;
  jsonw::Document answer;
  jsonw::parse(answer, result->data);
  std::string ids;
  if (const jsonw::Value* requests = jsonw::getArray(answer, "data")) {
    for (const jsonw::Value& request : requests->GetArray()) {
      if (jsonw::getString(request, "id")) ids += (ids.empty() ? "" : ",") + jsonw::GetString(request, "id");
    }
  }
  if (!ids.empty()) facebook().deleteAllRequestID(ids, FBApi::kDeleteGifts);
  if (const std::string after = FBApi::afterCursor(answer); !after.empty()) {
    facebook().callGiftList(FBApi::kGiftList, after);
  }
}

// ---- Friends who can be invited

bool FriendManager::loadInvites() {
  constexpr int kMax = 45;
  if (invites_.state == People::Finished) fireCompleteEvent(invites_);
  if (invites_.state != People::NotLoaded) return true;
  invites_ = {};
  if (!facebook().hasFacebookPermission(FBApi::kUserFriends)) return false;
  invites_.state = People::Loading;
  facebook().callMeInvitableFriend(kMax, kInvitablePage, "");
  return true;
}

void FriendManager::onFBInviteCallback(const FacebookResult* result) {
  if (invites_.state != People::NotLoaded) setInviteList(result && result->code == 0 ? result->data : "");
}

void FriendManager::setInviteList(const std::string& answer) {
  if (parseFBData(answer, invites_.list, false)) {
    engine::notef("FriendManager::onFBInviteCallback -> %d", static_cast<int>(invites_.list.size()));
  }
  invites_.state = People::Finished;
  fireCompleteEvent(invites_);
}

// ---- The file: a Graph answer, as JSON text

std::string FriendManager::getCacheFileName(bool invite) {
  return engine::files().writable() + (invite ? "friendInviteCache_Drovantica.txt" : "friendListCache_Drovantica.txt");
}

bool FriendManager::writeFriendCache() const {
  jsonw::Document all;
  jsonw::Allocator& a = jsonw::setObject(all).GetAllocator();
  jsonw::addLong(*jsonw::addObject(all, "summary", a), "total_count", getActiveFriendCount(), a);
  jsonw::Value& data = *jsonw::addArray(all, "data", a);
  for (const auto& user : friends_.list) {
    if (user->isMe()) continue;
    jsonw::Value& record = *jsonw::addObjectElement(data, a);
    jsonw::addString(record, "id", user->getId(), a);
    jsonw::addString(record, "last_name", user->getLastName(), a);
    jsonw::addString(record, "name", user->getName(), a);
    jsonw::addString(record, "first_name", user->getFirstName(), a);
  }
  jsonw::Document file;
  jsonw::addString(jsonw::setObject(file), "VALUE_MAP_KEY", jsonw::toJsonString(all), file.GetAllocator());
  engine::files().write(getCacheFileName(false), jsonw::toJsonString(file));  // without it, Facebook is asked again
  return true;
}

std::string FriendManager::loadFriendCache() {
  constexpr int64_t kDay = 86400;
  const int64_t written = engine::files().modified(getCacheFileName(false));
  if (written < 0 || getTimeSec() - written > kDay) return "";
  jsonw::Document file;
  jsonw::parse(file, engine::files().read(getCacheFileName(false)).value_or(""));
  return jsonw::GetString(file, "VALUE_MAP_KEY");
}
