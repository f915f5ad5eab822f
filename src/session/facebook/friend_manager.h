#pragma once

// Owns the player's two Facebook lists, friends who play and friends who can be invited, and knows when each friend got
// the last gift. A list is fetched once for a sign-in; the first one is also kept in a file for a day. Main thread.
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "base/singleton.h"
#include "engine/core/event.h"
#include "session/facebook/fb_user.h"
#include "session/facebook_result.h"

class FriendManager : public Singleton<FriendManager> {
 public:
  // Without data: a page of friends has come, the invitable ones have come. Also after a failure.
  static constexpr char kListEvent[] = "FM_LIST_EVENT_78", kInviteListEvent[] = "FM_INVITE_LIST_EVENT_78";
  static constexpr char kGiftSent[] = "event_friend_gift_send";  // the answer

  FriendManager();

  bool loadFriends();  // false: the permission is missing, no event follows
  bool loadInvites();
  const FBUser::List& getFriendList() const { return friends_.list; }
  const FBUser::List& getInviteList() const { return invites_.list; }
  FBUser* getFriend(const std::string& id) const { return friends_.find(id); }
  FBUser* getInviteFriend(const std::string& id) const { return invites_.find(id); }
  int getActiveFriendCount() const { return static_cast<int>(friends_.list.size()); }
  int getFriendCount() const;  // as the network gives it

  // Facebook has taken a gift request: the game's server delivers it. An entry may hold several ids joined by ",".
  // False: nothing was recorded.
  bool setFBSendGiftResult(const std::string& requestId, const std::vector<std::string>& recipientIds);
  void clearFriendView();  // nobody is checked
  void logout();
  void clear();

  void setFriendList(const std::string& page);
  void setInviteList(const std::string& answer);
  void setFriendFql(const std::string& sentRequests);

  static std::string getCacheFileName(bool invite);
  bool writeFriendCache() const;
  static std::string loadFriendCache();  // "": none, or too old

  // ---- kept for others: the game itself calls none of these ----
  void onFacebookFqlCallback(int code, const std::string& sentRequests);

 private:
  using Answer = const jsonw::Document*;
  struct People {
    enum State { NotLoaded, Loading, Finished } state = NotLoaded;
    FBUser::List list{};
    std::map<std::string, engine::RefPtr<FBUser>> byId{};

    FBUser* find(const std::string& id) const;
  };

  bool parseFBData(const std::string& text, FBUser::List& list, bool isFriendList);
  void requestFriendInfo();
  void fireCompleteEvent(const People& people);
  void onFriendCallback(const FacebookResult* result);
  void onFBInviteCallback(const FacebookResult* result);
  void onFBGiftCallback(const FacebookResult* result);
  void onDVFriendListCallback(Answer answer);
  void onSentGiftGetCallback(Answer answer);
  void onFriendGiftSentListCallback(Answer answer);
  void onFriendGiftSendCallback(Answer answer);

  People friends_, invites_;
  int friendCount_ = 0;
  std::string cursor_;                             // of the next page of friends
  std::deque<std::vector<std::string>> reported_;  // recipients of the gifts that the server has yet to confirm
  engine::Listeners listeners_;
};
