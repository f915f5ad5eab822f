// Gifts from friends: so many a day, and each is answered with one in return.
#include <set>

#include "base/times.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "net/game_web.h"
#include "session/facebook/fb_api.h"
#include "session/facebook/friend_manager.h"
#include "session/web_request.h"
#include "social/in_box_layer.h"
#include "ui/gains.h"

namespace {

// Caps one press of the collect-all button, and also the number of friends in one batch of return
// gifts.
constexpr size_t kMaxAtOnce = 30;

bool accepted(const jsonw::Document* answer) {
  return !GameWeb::isHttpError(answer) && jsonw::GetString(jsonw::getObject(answer, "state"), "CODE") == "OK";
}

// The server has more to say of the day's limit than this device knows.
bool overLimit(const jsonw::Value* verdicts, size_t index) {
  return verdicts && index < verdicts->Size() &&
         jsonw::GetString((*verdicts)[static_cast<unsigned>(index)], "msg") == "limit";
}

}  // namespace

void InBoxLayer::onFriendGiftList(Answer answer) {
  // A list that was already shown stays as it is, since a second answer would add the same gifts
  // again.
  if (friendsListed_) return;
  const jsonw::Value* body = jsonw::getObject(answer, "body");
  const jsonw::Value* list = jsonw::getArray(body, "list");
  // The list must be addressed to the current player. If it is refused, no gifts are added, but
  // the list still counts as arrived, so the inbox can settle on being empty.
  if (accepted(answer) && list && jsonw::GetString(body, "recverid") == player().getUserId()) {
    for (const jsonw::Value& entry : list->GetArray()) {
      auto gift = Gift::create(Gift::FacebookServer, entry);
      if (gift && gift->getExpiry() > player().getServerTime()) gifts_.push_back(std::move(gift));
    }
  }
  showFriendGifts();
}

void InBoxLayer::showFriendGifts() {
  friendsListed_ = true;
  // While gifts are being taken the progress layer belongs to that claim and must stay up.
  if (!isBusy()) waitingForNetwork(false);
  table_->setData(gifts_);
  refreshInBoxState();
}

// ---- Taking them

void InBoxLayer::setFBGiftLimitedState(Gift& gift) {
  gift.setMessage("You have reached your daily limit.");
  Table::setState(gift, Table::Limited);
  fbGiftLimited_ = true;
}

// Returns true when nothing may be taken today. The gift is then already marked Limited and the
// wait is over, so the caller just stops.
bool InBoxLayer::meetsDailyLimit(Gift& gift) {
  if (player().getRemaindFBCount() > 0) return false;
  setFBGiftLimitedState(gift);
  completeGift();
  return true;
}

void InBoxLayer::collectFacebookGift2(Gift& gift) {
  if (!meetsDailyLimit(gift)) collectFriendGifts({&gift}, "onTouchCollectBtn");
}

void InBoxLayer::onTouchCollectAllBtn() {
  if (isBusy()) return;
  const auto remaining = static_cast<size_t>(player().getRemaindFBCount());
  std::vector<Gift*> taken;
  for (const auto& gift : gifts_) {
    if (gift->getGiftType() != Gift::Facebook || gift->getGiftState() != Table::Ready) continue;
    // With 5 left for today and 8 ready gifts, the first 5 are taken and the other 3 become
    // Limited.
    taken.size() < remaining ? taken.push_back(gift.get()) : setFBGiftLimitedState(*gift);
    // Gifts after the thirtieth stay Ready for another press, even if the day's allowance would
    // cover them.
    if (taken.size() == kMaxAtOnce) break;
  }
  taken.empty() ? completeGift() : collectFriendGifts(taken, "onTouchCollectAllBtn");
}

// The senders go out as one comma-separated string in the order of the gifts. onFriendGiftGet
// relies on that order when it reads the verdicts by index.
void InBoxLayer::collectFriendGifts(const std::vector<Gift*>& gifts, const char* touched) {
  std::string senders;
  for (const Gift* gift : gifts) senders += (senders.empty() ? "" : ",") + gift->getFromId();
  StatManager::logForStat(StatManager::FriendGiftsTaken, "InBoxLayer::%s -> Friend Gift Collect Count : %zu", touched,
                          gifts.size());
  // Must come before claim, which copies collecting_ into the queue.
  startGiftCollect(gifts);
  claim(kFriendGet, WebRequest::requestFriendGiftGet(kFriendGet, senders));
}

void InBoxLayer::onFriendGiftGet(Answer answer) {
  // Taken from the queue before the answer is judged, so that a refusal uses up its claim too and
  // the next answer meets the right one.
  const Claim claim = answered(kFriendGet);
  if (!accepted(answer)) return settle(claim, false);
  const jsonw::Value* body = jsonw::getObject(answer, "body");
  const uint64_t pay = jsonw::amount(body, "totpay").value_or(0);
  const auto coin = jsonw::amount(body, "coin");
  if (coin) collectCoins(*coin);
  // The server sends the day's total, so the difference is what gets added: 12 known and 15 sent
  // add 3. Without the field the total falls back to the known one and adds 0.
  const int known = player().getInBoxInfo().giftNum, today = jsonw::GetInt(body, "giftnum", known);
  player().increaseFBGiftCollectedCount(today - known);
  StatManager::logForStat(
      StatManager::FriendGiftsTaken,
      "InBoxLayer::onFriendGiftGet -> FriendGiftCallback,  totalPay:%lld, coin:%lld, giftMax: %d , giftNum: %d",
      static_cast<long long>(pay), static_cast<long long>(coin.value_or(0)),
      jsonw::GetInt(body, "giftmax", player().getInBoxInfo().giftMax), today);
  // Splits the claim: gifts over the limit are marked here, and the rest go on to sendBack, which
  // marks them Collected.
  Claim paid{.awaited = claim.awaited};
  for (size_t i = 0; i < claim.gifts.size(); ++i) {
    overLimit(jsonw::getArray(body, "data"), i) ? setFBGiftLimitedState(*claim.gifts[i])
                                                : paid.gifts.push_back(claim.gifts[i]);
  }
  sendBack(paid);
}

// ---- Gifts in return

// The gifts are paid; a player who waits for them waits for Facebook too.
void InBoxLayer::sendBack(const Claim& claim) {
  // A set, so a friend who sent two gifts gets one in return.
  std::set<std::string> senders;
  for (const Gift* gift : claim.gifts) {
    const FBUser* sender = FriendManager::getInstance()->getFriend(gift->getFromId());
    if (sender && sender->isEnableSendGift(0)) senders.insert(sender->getId());
  }
  // The gifts turn Collected now, but if there is somebody to thank the wait is not ended here:
  // the claim queued under kSend below takes it over.
  settle({claim.gifts, claim.awaited && senders.empty()}, true);
  if (senders.empty()) return;
  std::vector<std::string> batches;
  size_t count = 0;
  for (const std::string& id : senders) {
    // The count picks the moment for a new batch: 65 friends start batches at 0, 30 and 60, giving
    // 30, 30 and 5 ids.
    count++ % kMaxAtOnce == 0 ? batches.push_back(id) : void(batches.back() += "," + id);
  }
  StatManager::logForStat(StatManager::FriendGiftsSent, "InBoxLayer::sendBack -> Send Gift Request Count : %zu", count);
  // One entry goes into each of the two queues per request, and onFBSendGiftCallback takes one
  // from each. They must stay in step.
  sendBackBatches_.push_back(batches);
  claims_[FBApi::kSend].push_back({.awaited = claim.awaited});
  FBApi::getInstance()->sendGiftRequest(batches);
}

void InBoxLayer::onFBSendGiftCallback(const FacebookResult* result) {
  // With no batch outstanding, the answer does not belong to a request made by sendBack.
  if (sendBackBatches_.empty()) return;
  if (result && result->code == 0) {
    FriendManager::getInstance()->setFBSendGiftResult(result->data, sendBackBatches_.front());
  }
  sendBackBatches_.pop_front();
  // Settled as paid even if sending failed: the player's own gifts were already collected, so no
  // error is shown for them.
  settle(answered(FBApi::kSend), true);
}

// ---- Facebook's own requests: deleted there, then paid by the game's server

void InBoxLayer::onFBGiftCallback(const FacebookResult& requests) {
  constexpr int64_t kOldest = 259199;  // seconds
  jsonw::Document page;
  if (requests.code == 0) jsonw::parse(page, requests.data);
  if (const jsonw::Value* list = jsonw::getArray(page, "data")) {
    for (const jsonw::Value& entry : list->GetArray()) {
      auto gift = Gift::create(Gift::Facebook, entry);
      // Just under three days: a request 259199 seconds old is kept, one second more drops it.
      if (gift && getTimeSec() - gift->getCreatedTime() <= kOldest) gifts_.push_back(std::move(gift));
    }
  }
  // Facebook delivers the list in pages. Each page is appended and shown at once, while the next
  // is asked for.
  if (const std::string after = FBApi::afterCursor(page); !after.empty()) {
    FBApi::getInstance()->callGiftList(FBApi::kGiftList, after);
  }
  showFriendGifts();
}

void InBoxLayer::collectFacebookGift(Gift& gift) {
  // The state is checked first, because meetsDailyLimit changes it. At the limit nothing is
  // deleted at Facebook.
  if (gift.getGiftState() != Table::Ready || meetsDailyLimit(gift)) return;
  startGiftCollect({&gift});
  FBApi::getInstance()->deleteRequestID(gift.getfBId(), FBApi::kDeleteGifts);
}

// Second step after collectFacebookGift. No claim is queued until here, so the gifts are read from
// collecting_, and a failed deletion simply makes them Ready again.
void InBoxLayer::onFBGiftDeleteCallback(const FacebookResult* result) {
  jsonw::Document deleted, requests;
  if (result && result->code == 0) jsonw::parse(deleted, result->data);
  if (!deleted.IsObject() || !isBusy()) return completeGift();
  jsonw::Allocator& a = jsonw::setArray(requests).GetAllocator();
  for (const Gift* gift : collecting_) {
    jsonw::Value& request = *jsonw::addObjectElement(requests, a);
    jsonw::addString(request, "reqid", gift->getfBId(), a);
    jsonw::addInt(request, "kind", 3, a);
  }
  claim(kGiftPay, WebRequest::requestGiftPay(jsonw::toJsonString(requests), kGiftPay));
}

void InBoxLayer::onFBGiftPiluPayCallback(Answer answer) {
  Claim claim = answered(kGiftPay);
  const jsonw::Value* pays = jsonw::getObject(answer, "data");
  if (GameWeb::isHttpError(answer) || !pays) return settle(claim, false);
  // The answer maps request ids to amounts. A gift with 0 is dropped from the claim, so it is
  // neither counted nor marked Collected, and completeGift later turns it back from Collecting to
  // Ready.
  std::erase_if(claim.gifts, [pays](const Gift* gift) { return jsonw::GetUInt64(pays, gift->getfBId()) == 0; });
  player().increaseFBGiftCollectedCount(static_cast<int>(claim.gifts.size()));
  player().setGiftLast(jsonw::GetInt64(answer, "giftlast", player().getInBoxInfo().giftLast));
  if (const auto coin = jsonw::amount(answer, "coin")) collectCoins(*coin);
  sendBack(claim);
}
