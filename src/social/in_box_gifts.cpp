// Taking what lies in the inbox.
#include <algorithm>

#include "engine/io/files.h"
#include "model/game_user.h"
#include "model/stat_manager.h"
#include "net/game_web.h"
#include "session/web_request.h"
#include "social/in_box_layer.h"
#include "ui/gains.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

constexpr int kAskedLog = 82, kPaidLog = 83, kFriendLog = 69;
constexpr size_t kMostAtOnce = 30;

bool isCoupon(const Gift& gift) {
  const int event = gift.getEvent();
  return gift.getKind() == "gift" && ((event >= 10003 && event <= 10011) || event == 20001);
}

bool accepted(const jsonw::Document* answer) {
  return !GameWeb::isHttpError(answer) && jsonw::GetString(jsonw::getObject(answer, "state"), "CODE") == "OK";
}

void warnOfFullBalance(uint64_t gems) {
  constexpr uint64_t kNearlyFull = 900000;
  constexpr char kTold[] = "user_data_gem_war";
  if (gems < kNearlyFull || engine::store().getBool(kTold)) return;
  engine::store().setBool(kTold, true);
  showMessage("You can have GEMS up to 999,999.\nIf GEMS exceed this amount,\nIt will not be added anymore.");
}

}  // namespace

void InBoxLayer::onTouchCollectBtn(const engine::Widget* button) {
  const auto row = static_cast<size_t>(button->tag());
  if (!collecting_.empty() || row >= gifts_.size()) return;
  Gift& gift = *gifts_[row];
  if (gift.getGiftState() != Table::Ready) return;
  if (gift.getGiftType() == Gift::Pilu) return collectPiluGift(gift);
  if (gift.getGiftType() == Gift::Ads) {
    if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->showAds("inbox");
  } else if (GameUser::getInstance()->getRemaindFBCount() > 0) {
    collectFriendGifts({&gift});
  } else {
    setFBGiftLimitedState(gift);
    checkFbGift();
  }
}

void InBoxLayer::startGiftCollect(std::vector<Gift*> gifts) {
  collecting_ = std::move(gifts);
  for (Gift* gift : collecting_) Table::setState(*gift, Table::Collecting);
  waitingForNetwork(true);
}

// Gifts that were not paid can be tried again.
void InBoxLayer::completeGift(bool paid) {
  for (Gift* gift : std::exchange(collecting_, {})) {
    Table::setState(*gift, paid ? Table::Collected : Table::Ready);
    if (paid) --(gift->getGiftType() == Gift::Pilu ? piluGiftCount_ : fbGiftCount_);
  }
  checkFbGift();
  refreshInBoxState();
  waitingForNetwork(false);
  if (!paid) showMessage("Please try after a moment or contact us.");
}

// ---- From the casino

void InBoxLayer::collectPiluGift(Gift& gift) {
  const std::string id = std::to_string(gift.getPiluId());
  startGiftCollect({&gift});
  const bool asked =
      isCoupon(gift)
          ? WebRequest::requestCoupon2(gift.getEvent(), static_cast<int64_t>(gift.getPiluId()), "dailyCouponEvent", {})
          : WebRequest::requestPiluMsg("gift", "ack", "piluGiftAck", id);
  if (!asked) return completeGift(false);
  StatManager::logForStat(kAskedLog, "InBoxLayer::collectPiluGift requestPiluMsg Succeed - id:%s", id.c_str());
}

void InBoxLayer::onPiluGiftAckCallback(Answer answer) {
  if (GameWeb::isHttpError(answer) || !jsonw::getString(answer, "kind") ||
      jsonw::GetString(answer, "userid") != GameUser::getInstance()->getUserId())
    return completeGift(false);
  const uint64_t pay = jsonw::amount(answer, "pay").value_or(0);
  const auto coin = jsonw::amount(answer, "coin"), gem = jsonw::amount(answer, "gem");
  if (coin) collectCoins(*coin, pay);
  if (gem) collectGems(*gem, pay);
  if (gem) warnOfFullBalance(*gem);
  StatManager::logForStat(kPaidLog, "InBoxLayer::onPiluGiftAckCallback - id:%s, kind:%s, coin:%llu, pay:%llu, gem:%llu",
                          jsonw::GetString(answer, "id").c_str(), jsonw::GetString(answer, "kind").c_str(),
                          static_cast<unsigned long long>(coin.value_or(0)), static_cast<unsigned long long>(pay),
                          static_cast<unsigned long long>(gem.value_or(0)));
  completeGift(true);
}

// ---- The video ad

void InBoxLayer::onAdsResult(Answer answer) {
  if (jsonw::GetString(answer, "rewardType") != "inbox" || jsonw::GetInt(answer, "errorCode", -1) != 0) return;
  for (const auto& gift : gifts_) {
    if (gift->getGiftType() == Gift::Ads) Table::setState(*gift, Table::Collected);
  }
}

// ---- Coupons

// The prize is settled; the game only plays. Without the game the coins fly at once.
void InBoxLayer::onPiluCouponCallback(Answer answer) {
  const jsonw::Value* turn = jsonw::getObject(answer, "box");
  const auto prize = turn ? jsonw::amount(turn, "spinpay") : jsonw::amount(answer, "paycoin");
  const auto total = turn ? jsonw::amount(turn, "coin") : jsonw::amount(answer, "usercoin");
  if (GameWeb::isHttpError(answer) || !prize || !total) return completeGift(false);
  completeGift(true);
  if (*prize == 0) return collectCoins(*total, 0);
  PopupLayer* game = turn ? createPopup("dailySpin", {{"gift", jsonw::toJsonString(*turn)}})
                          : createPopup("scratchCoupon", {{"pay", *prize}, {"coin", *total}});
  if (!game) return collectCoins(*total, *prize);
  switchPopup(game);
  presentPopup(game);
  closePopup();
}

// ---- From friends

void InBoxLayer::onFriendGiftList(Answer answer) {
  ++answeredLoads_;
  waitingForNetwork(false);
  const jsonw::Value* body = jsonw::getObject(answer, "body");
  const jsonw::Value* list = jsonw::getArray(body, "list");
  if (accepted(answer) && list && jsonw::GetString(body, "recverid") == GameUser::getInstance()->getUserId()) {
    for (const jsonw::Value& entry : list->GetArray()) {
      auto gift = Gift::create(Gift::FacebookServer, entry);
      if (!gift || gift->getExpiry() <= GameUser::getInstance()->getServerTime()) continue;
      gifts_.push_back(std::move(gift));
      ++fbGiftCount_;
    }
  }
  checkFbGift();
  table_->setData(gifts_);
  refreshInBoxState();
}

void InBoxLayer::checkFbGift() {
  engine::setVisible(collectAllButton_, fbGiftCount_ > 0 && !fbGiftLimited_);
}

void InBoxLayer::setFBGiftLimitedState(Gift& gift) {
  gift.setMessage("You have reached your daily limit.");
  Table::setState(gift, Table::Limited);
  fbGiftLimited_ = true;
}

void InBoxLayer::onTouchCollectAllBtn() {
  if (!collecting_.empty()) return;
  size_t remaining = static_cast<size_t>(GameUser::getInstance()->getRemaindFBCount());
  std::vector<Gift*> taken;
  for (const auto& gift : gifts_) {
    if (gift->getGiftType() != Gift::Facebook || gift->getGiftState() != Table::Ready) continue;
    if (taken.size() == remaining) {
      setFBGiftLimitedState(*gift);
      continue;
    }
    taken.push_back(gift.get());
    if (taken.size() == kMostAtOnce) break;
  }
  if (taken.empty()) return checkFbGift();
  collectFriendGifts(taken);
}

void InBoxLayer::collectFriendGifts(const std::vector<Gift*>& gifts) {
  std::string senders;
  for (const Gift* gift : gifts) senders += (senders.empty() ? "" : ",") + gift->getFromId();
  startGiftCollect(gifts);
  if (!WebRequest::requestFriendGiftGet("event_friend_gift_get", senders)) return completeGift(false);
  StatManager::logForStat(kFriendLog, "InBoxLayer::onTouchCollectAllBtn -> Friend Gift Collect Count : %zu",
                          gifts.size());
}

void InBoxLayer::onFriendGiftGet(Answer answer) {
  if (!accepted(answer)) return completeGift(false);
  const jsonw::Value* body = jsonw::getObject(answer, "body");
  if (const auto coin = jsonw::amount(body, "coin")) collectCoins(*coin, jsonw::amount(body, "totpay").value_or(0));
  completeGift(true);
}
