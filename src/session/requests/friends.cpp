// Web requests: friends, gifts, inbox.
#include "session/requests/topic.h"
#include "session/web_request.h"

using namespace requests;

namespace {

constexpr WebRow kFriendList{"/user/friends3.php", "friends", Data, "friends? ts code device_type", "friends ts"};
constexpr WebRow kUserLikeUpdate{"/user/update2.php", "like", Data, "req=like userid liked? ts code device_type",
                                 "req userid liked ts 2"};
constexpr WebRow kAddMe{"/user/addme.php", WebRequest::kAddMeAnswer, Data,
                        "req=get userid? addme? start? ts code device_type", "req userid addme start ts"};
constexpr WebRow kPiluMsg{"/user/inbox.php", Caller, Data,
                          "userid kind? id? action? ts code level? vip_class? device_type?",
                          "userid kind id action ts"};
constexpr WebRow kGiftPay{"/user/giftbox.php", Caller, Data,
                          "userid proto=user.giftbox action=get giftlast? appreqs? ts code device_type",
                          "userid proto action ? appreqs ts"};
constexpr WebRow kCoupon{"/coupon/coupon.php", Caller, Signed,
                         "proto=coupon userid kind? giftid? active? friends? mobile:1 ts device_type"};
constexpr WebRow kCoupon2{"/coupon/coupon2.php", Caller, Signed,
                          "proto=coupon userid kind? giftid? active? friends? mobile:1 ts device_type"};
constexpr WebRow kSentGift{"/user/sent-gift.php", Caller, Signed,
                           "proto=sent-gift userid! ts act? device_type tousers?"};
constexpr WebRow kFriendGiftSentList{"/DVGift.php", Caller, Signed,
                                     "proto=friend_gift job=sentlist ts userid! device_type"};
constexpr WebRow kFriendGiftSend{"/DVGift.php", Caller, Signed,
                                 "proto=friend_gift job=set ts objectid? userid! type=3 device_type tousers?!"};
constexpr WebRow kFriendGiftList{"/DVGift.php", Caller, Signed,
                                 "proto=friend_gift job=list ts userid! type=3 device_type"};
constexpr WebRow kFriendGiftGet{"/DVGift.php", Caller, Signed,
                                "proto=friend_gift job=get ts userid! sender? type=3 device_type"};

std::string joined(const WebRequest::Ids& ids) {
  std::string all;
  for (const std::string& id : ids) all += (all.empty() ? "" : ",") + id;
  return all;
}

}  // namespace

bool WebRequest::requestFriendList(Text friends) {
  return post(kFriendList, nullptr, {friends});
}
bool WebRequest::requestUserLikeUpdate(int liked) {
  return liked != 0 && post(kUserLikeUpdate, nullptr, {liked});
}
bool WebRequest::requestAddMe(int start, int addMe, Text otherId) {
  const bool own = addMe != 0 || otherId.empty();
  return post(kAddMe, nullptr, {own ? Text(player().getUserId()) : otherId, addMe, start});
}

// This one sends its numbers as texts.
bool WebRequest::requestPiluMsg(Text kind, Text action, Text tag, Text id) {
  const GameUser& p = player();
  return post(kPiluMsg, tag,
              {kind, id, action, std::to_string(p.getLevel()),
               p.getVIP() ? WebFact(std::to_string(p.getVIP()->getClass())) : kLeaveOut,
               std::to_string(p.getUserDeviceType())});
}

bool WebRequest::requestGiftPay(Text appRequests, Text tag) {
  const int64_t last = player().getInBoxInfo().giftLast;
  return post(kGiftPay, tag, {uint64_t{static_cast<uint32_t>(last)}, appRequests, last});  // signed in full
}
bool WebRequest::requestCoupon(int kind, int64_t giftId, Text tag, Friends friends) {
  return post(kCoupon, tag, {std::to_string(kind), std::to_string(giftId), friends.active, friends.count});
}
bool WebRequest::requestCoupon2(int kind, int64_t giftId, Text tag, Friends friends) {
  return post(kCoupon2, tag, {std::to_string(kind), std::to_string(giftId), friends.active, friends.count});
}

bool WebRequest::requestSentGift(Text tag, const Ids& toUsers, bool get) {
  jsonw::Document list;
  jsonw::setArray(list);
  for (const std::string& id : toUsers) jsonw::addStringElement(list, id, list.GetAllocator());
  return !toUsers.empty() && post(kSentGift, tag, {get ? "get" : "set", &list});
}
bool WebRequest::requestFriendGiftSentList(Text tag) {
  return post(kFriendGiftSentList, tag, {});
}
bool WebRequest::requestFriendGiftSend(Text tag, const Ids& toUsers, Text objectId) {
  return post(kFriendGiftSend, tag, {objectId, joined(toUsers)});
}
bool WebRequest::requestFriendGiftList(Text tag) {
  return post(kFriendGiftList, tag, {});
}
bool WebRequest::requestFriendGiftGet(Text tag, Text sender) {
  return post(kFriendGiftGet, tag, {sender});
}
