// Taking what lies in the inbox, and the casino's own gifts.
#include "base/times.h"
#include "engine/core/log.h"
#include "engine/io/store.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "net/game_web.h"
#include "net/net_crypto.h"
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"
#include "session/web_request.h"
#include "social/in_box_layer.h"
#include "ui/gains.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

// Events 10003 to 10011 and 20001 are claimed as coupons; 10003 to 20000 may ask for a story.
// Events 10009 to 10011 bring paid turns, 10008 does not.
constexpr int kFirstCoupon = 10003, kWheel = 10008, kLastPaidWheel = 10011, kLastWithStory = 20000, kScratch = 20001;

void warnOfFullBalance(uint64_t gems) {
  constexpr uint64_t kNearlyFull = 900000;
  constexpr char kTold[] = "user_data_gem_war";
  if (gems < kNearlyFull || engine::store().getBool(kTold)) return;
  // Remembered before the message is shown, so the warning comes once.
  engine::store().setBool(kTold, true);
  showMessage("You can have GEMS up to 999,999.\nIf GEMS exceed this amount,\nIt will not be added anymore.");
}

// Asks for a story about the gift, at most twice a day.
void reqeustFiveClick(int event, const char* tag) {
  constexpr char kKind[] = "dailybonus", kWhere[] = "daliyPopup.Stamp.Collect";
  if (!player().isFacebookUser() || !FBApi::getInstance()->hasFacebookPermission(FBApi::kPublishActions)) return;
  // Event 0, which collectPiluGift uses for kinds other than "gift", falls below the range.
  if (!player().isDailyBonusClickTime() || event < kFirstCoupon || event > kLastWithStory) return;
  const std::string key = engine::strf("%lld-%llu-%s-%s", getTimeSec(),
                                       static_cast<unsigned long long>(player().getUserIdULong()), kKind, kWhere);
  WebRequest::reqeustFiveClick(kKind, kWhere, getUUID(key), tag, "");
}

}  // namespace

void InBoxLayer::onTouchCollectBtn(const engine::Widget* button) {
  // The button's tag is its row, and rows follow the order of gifts_. The range check covers a
  // list that has become shorter since.
  const auto row = static_cast<size_t>(button->tag());
  if (isBusy() || row >= gifts_.size()) return;
  Gift& gift = *gifts_[row];
  // Gifts that are Limited, Collecting or Collected ignore the touch.
  if (gift.getGiftState() != Table::Ready) return;
  if (gift.getGiftType() == Gift::Pilu) return collectPiluGift(gift);
  if (gift.getGiftType() == Gift::Facebook)
    return gift.getfBId().empty() ? collectFacebookGift2(gift) : collectFacebookGift(gift);
  // What is left is the video; its row is marked when onAdsResult reports success.
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->showAds("inbox");
}

// First step of taking gifts. They stay in collecting_ until completeGift empties it.
void InBoxLayer::startGiftCollect(std::vector<Gift*> gifts) {
  collecting_ = std::move(gifts);
  for (Gift* gift : collecting_) Table::setState(*gift, Table::Collecting);
  waitingForNetwork(true);
}

bool InBoxLayer::startGiftCollect() {
  if (isBusy()) return false;
  waitingForNetwork(true);
  return true;
}

// Records who waits for the answer to an event. If the request could not be made, the claim is
// settled as unpaid at once and false tells the caller to stop.
bool InBoxLayer::claim(const char* event, bool asked) {
  const Claim claim{collecting_, true};
  asked ? claims_[event].push_back(claim) : settle(claim, false);
  return asked;
}

// Without gifts when an earlier inbox has asked.
InBoxLayer::Claim InBoxLayer::answered(const char* event) {
  std::deque<Claim>& open = claims_[event];
  if (open.empty()) return {};
  const Claim oldest = open.front();
  open.pop_front();
  return oldest;
}

// Marks paid gifts and ends the wait if somebody is still waiting. A late answer can still turn
// its gifts Collected, but it leaves collecting_ and the progress layer alone, as they may belong
// to a newer claim.
void InBoxLayer::settle(const Claim& claim, bool paid) {
  for (Gift* gift : claim.gifts) {
    if (paid) Table::setState(*gift, Table::Collected);
  }
  if (!claim.awaited) return refreshInBoxState();
  completeGift();
  if (paid) return;
  WebRequest::requestUserInfo();  // the server may have paid all the same
  showMessage("Please try after a moment or contact us.");
}

// Gifts that were not paid can be tried again.
void InBoxLayer::completeGift() {
  // The list is emptied before the states change. Gifts already Collected or Limited keep their
  // state; those still Collecting become Ready.
  for (Gift* gift : std::exchange(collecting_, {})) {
    if (gift->getGiftState() == Table::Collecting) Table::setState(*gift, Table::Ready);
  }
  refreshInBoxState();
  waitingForNetwork(false);
}

void InBoxLayer::onProgressingTimeoutCallback() {
  bool unanswered = false;
  for (auto& [event, open] : claims_) {
    // Claims lose their waiter but keep their place in the queue, so late answers still find their
    // own gifts. The exchange runs for every claim because |= does not stop at the first true.
    for (Claim& claim : open) unanswered |= std::exchange(claim.awaited, false);
  }
  // With no claim waiting, as when a list or a deletion at Facebook was slow, the wait ends
  // without an error message.
  unanswered ? settle({.awaited = true}, false) : completeGift();
}

// ---- From the casino

void InBoxLayer::collectPiluGift(Gift& gift) {
  const int event = gift.getKind() == "gift" ? gift.getEvent() : 0;
  const auto id = static_cast<long long>(gift.getPiluId());
  // Comes before either claim call, since claim takes its gifts from collecting_.
  startGiftCollect({&gift});
  if (gift.getKind() == "gift") reqeustFiveClick(event, kFiveClick);
  if ((event >= kFirstCoupon && event <= kLastPaidWheel) || event == kScratch) {
    const FriendManager& friends = *FriendManager::getInstance();
    if (!claim(kCoupon, WebRequest::requestCoupon2(event, id, kCoupon,
                                                   {friends.getActiveFriendCount(), friends.getFriendCount()})))
      return;
    StatManager::logForStat(StatManager::GiftAsked,
                            "InBoxLayer::collectPiluGift requestCoupon Succeed - Event:%d, PiluId:%lld", event, id);
  } else if (gift.getKind() == "gift" || gift.getKind() == "freechip" || gift.getKind() == "notice") {
    if (!claim(kAck, WebRequest::requestPiluMsg("gift", "ack", kAck, std::to_string(id)))) return;
    StatManager::logForStat(StatManager::GiftAsked, "InBoxLayer::collectPiluGift requestPiluMsg Succeed - id:%lld", id);
  } else {
    settle({{&gift}, true}, true);  // nothing to ask for
  }
}

void InBoxLayer::onPiluGiftAckCallback(Answer answer) {
  const Claim claim = answered(kAck);
  // An answer for another user must not change this player's balance; the claim then counts as
  // unpaid.
  if (GameWeb::isHttpError(answer) || !jsonw::getString(answer, "kind") ||
      jsonw::GetString(answer, "userid") != player().getUserId())
    return settle(claim, false);
  using Number = unsigned long long;
  const Number pay = jsonw::amount(answer, "pay").value_or(0), cash = jsonw::amount(answer, "cash").value_or(0);
  // These two stay optional, so a missing field leaves the balance untouched while a zero that was
  // sent is passed on.
  const auto coin = jsonw::amount(answer, "coin"), gem = jsonw::amount(answer, "gem");
  if (coin) collectCoins(*coin);
  if (pay != 0 && cash != 0) collectGems(cash);
  if (gem) collectGems(*gem);
  if (gem) warnOfFullBalance(*gem);
  StatManager::logForStat(
      StatManager::GiftPaid,
      "InBoxLayer::onPiluGiftAckCallback - id:%s, kind:%s, coin:%llu, pay:%llu, cash:%llu, gem:%llu",
      jsonw::GetString(answer, "id").c_str(), jsonw::GetString(answer, "kind").c_str(), Number{coin.value_or(0)}, pay,
      cash, Number{gem.value_or(0)});
  settle(claim, true);
}

// The prize is settled; the game only plays. Without the game, or when nobody waits for it, the coins fly at once.
void InBoxLayer::onPiluCouponCallback(Answer answer) {
  const Claim claim = answered(kCoupon);
  const int event = jsonw::GetInt(answer, "event");
  const jsonw::Value* box = jsonw::getObject(answer, "box");
  // Prize and total are found in different places. For event 10008 with a box of spinpay 500 and
  // coin 12000, the prize is 500 and the total 12000; without a box they are paycoin and usercoin.
  const auto prize = box ? jsonw::amount(box, "spinpay") : jsonw::amount(answer, "paycoin");
  const auto total = event == kWheel ? jsonw::amount(box, "coin") : jsonw::amount(answer, "usercoin");
  const bool paidTurns = box && event > kWheel && event <= kLastPaidWheel;
  // Paid turns need no prize or total yet. In the other cases both must be there, which is what
  // makes reading *prize below valid.
  const bool paid = !GameWeb::isHttpError(answer) && (paidTurns || (prize && total));
  // Settled before the game opens, as this popup closes at the end.
  settle(claim, paid);
  if (!paid) return;
  PopupLayer* game = nullptr;
  if (claim.awaited && (paidTurns || *prize != 0)) {
    game = box ? createPopup("dailySpin", {{paidTurns ? "paidGift" : "gift", jsonw::toJsonString(*box)}})
               : createPopup("scratchCoupon", {{"pay", *prize}});
  }
  // The total can be missing here just for paid turns; the balance is then asked from the server.
  if (!game) return total ? collectCoins(*total) : void(WebRequest::requestUserInfo());
  switchPopup(game);
  presentPopup(game);
  closePopup();
}

void InBoxLayer::onFiveClickDailyBonusCallback(Answer answer) {
  const std::string key = jsonw::GetString(answer, "click_key");
  const uint64_t pay = jsonw::amount(answer, "pay").value_or(0);
  // Both a key and an amount are needed; otherwise nothing is posted.
  if (!key.empty() && pay != 0) FBApi::getInstance()->dailyBonus(jsonw::GetInt(answer, "person"), pay, key, "");
}

// ---- The video ad

void InBoxLayer::onAdsResult(Answer answer) {
  // A missing error code reads as -1 and so counts as a failure.
  if (jsonw::GetString(answer, "rewardType") != "inbox" || jsonw::GetInt(answer, "errorCode", -1) != 0) return;
  for (const auto& gift : gifts_) {
    if (gift->getGiftType() == Gift::Ads) Table::setState(*gift, Table::Collected);
  }
  refreshInBoxState();
}
