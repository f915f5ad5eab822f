// What the player is told on the way in: the due notices wait in a queue by name, and each popup that closes brings the
// next. The popups that other folders own are opened by these names:
//
//   "fbGift" answer, "dailyBonus" auto, inbox, "dailySpin", "inbox", "supportReply" text, "vipGradeUp", "vipHome",
//   "vipNewCoupon", "vipGradeDrop", "facebook", "havingFun", "luckyVault", "tutorialSlot", "sale", "coinShop" from
#include <algorithm>

#include "base/game_setting.h"
#include "base/times.h"
#include "lobby/lobby_scene.h"
#include "lobby/web_popup_layer.h"
#include "model/analytics_events.h"
#include "model/dv_slot_data.h"
#include "model/game_user.h"
#include "model/lucky_vault_data.h"
#include "model/one_signal_push_manager.h"
#include "session/login_protocol.h"
#include "session/web_request.h"
#include "slot/core/offers/great_win_offer_10_minute.h"
#include "slot/core/room/unseen_win.h"
#include "ui/lobby_events.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"
#include "ui/popup_layer.h"
#include "ui/popups.h"
#include "ui/unseen_prize.h"

namespace {

constexpr int kGrownUp = 5;  // level from which on offers and clubs are spoken of

PopupLayer* linkMessage() {
  LoginProtocol* login = LoginProtocol::getInstance();
  const std::string text = login->getFiveClickMessage();
  login->clearFiveClickMessage();
  return text.empty() ? nullptr : MessageLayer::create(MessageLayer::Ok, text);
}

PopupLayer* linkReward() {
  const jsonw::Document* reward = LoginProtocol::getInstance()->getRewardJson();
  return reward ? createPopup("fbGift", {{"answer", jsonw::toJsonString(*reward)}}) : nullptr;
}

PopupLayer* supportReply() {
  const std::string text = GameUser::getInstance()->getTTLReply();
  GameUser::getInstance()->clearTTLReplay();
  return createPopup("supportReply", {{"text", text}});
}

PopupLayer* tenMinutesLeft() {
  GameUser::getInstance()->setGreatWinOffer10MinutePopup(false);
  return GreatWinOffer10Minute::create();
}

PopupLayer* unseenPrize() {
  const uint64_t coins = takeUnseenPrize();
  return coins > 0 ? createUnseenPrize(coins) : nullptr;
}

// A purchase that was settled meanwhile may have told it.
PopupLayer* newVipClass() {
  return GameUser::getInstance()->isChangeVipClass() ? createPopup("vipGradeUp") : nullptr;
}

PopupLayer* coinShop() {
  GameSetting::getInstance()->setCoinShopPopupTime();
  const VIP* status = GameUser::getInstance()->getVIP();
  return status && status->isDeal() ? createPopup("sale") : createPopup("coinShop", {{"from", "Lobby"}});
}

PopupLayer* aboutMachine(const char* popup, int kind) {
  return kind > 0 ? createPopup(popup, {{"kind", kind}}) : nullptr;
}

struct Notice {
  const char* queued;  // its name in the queue
  PopupLayer* (*create)();
};
const Notice kNotices[] = {
    {"unseenPrizePopup", unseenPrize},
    {"welcomeBackPopup",
     [] {
       return createPopup("welcomeBack", {{"pay", GameUser::getInstance()->getWelcomeBackPay()}});
     }},
    {"fiveClickMessagePopup", linkMessage},
    {"fiveClickRewardPopup", linkReward},
    {"dailySpin", [] { return createPopup("dailySpin"); }},
    {"inbox", [] { return createPopup("inbox"); }},
    {"ttlReplyMsgPopup", supportReply},
    {"vipCongPopup", newVipClass},
    {"vipRewardPopup", [] { return createPopup("vipHome"); }},
    {"vipNewCouponPopup", [] { return createPopup("vipNewCoupon"); }},
    {"vipDropPopup", [] { return createPopup("vipGradeDrop"); }},
    {"fbConnectPopup", [] { return createPopup("facebook"); }},
    {"havingFunPopup", [] { return createPopup("havingFun"); }},
    {"winoffer10Minute", tenMinutesLeft},
    {"webPopup", []() -> PopupLayer* { return WebPopupLayer::create(); }},  // mostly none is left, which is no error
    {"luckyVaultPopup", [] { return createPopup("luckyVault"); }},
    {"tutorialSlotPopup", [] { return createPopup("tutorialSlot"); }},
    {"coinShopPopup", coinShop},
    {"slotNewPopup", [] { return aboutMachine("slotNew", DVSlotData::getInstance()->getNewSlotKind()); }},
    {"slotCommingSoonPopup",
     [] { return aboutMachine("slotCommingSoon", DVSlotData::getInstance()->getCommingSoonSlotKind()); }},
};

bool hasWebPopups() {
  const GameUser* player = GameUser::getInstance();
  return player->getWebPopupInfoSize() > 0 && player->getLevel() >= 0;
}

void askForNotifications() {
  if (!GameSetting::getInstance()->isPushNotiCheck())
    OneSignalPushManager::getInstance()->registerPushNotification(true);
}

}  // namespace

// ---- The queue

void LobbyScene::pushPopup(const std::string& name) {
  if (std::find(popupQueue_.begin(), popupQueue_.end(), name) == popupQueue_.end()) popupQueue_.push_back(name);
}

void LobbyScene::showPopup() {
  while (!popupQueue_.empty()) {
    const std::string name = popupQueue_.front();
    popupQueue_.pop_front();
    const auto* notice =
        std::find_if(std::begin(kNotices), std::end(kNotices), [&name](const Notice& n) { return name == n.queued; });
    PopupLayer* popup = nullptr;
    if (notice != std::end(kNotices)) popup = notice->create();
    if (name == "dailyBonus") popup = createPopup(name, {{"auto", 1}, {"inbox", dailyBonusIncreaseInbox_}});
    if (!popup) continue;
    popup->setPopuName(name);
    presentPopup(popup, {}, this);
    return;
  }
  engine::raise(LobbyEvents::kNothingToTell);
}

void LobbyScene::listenToPopups() {
  on(LobbyPopupEventData::kClosed, [this](engine::Event& e) { onLobbyPopupCloseCallback(e); });
  on(LobbyPopupEventData::kClear, [this](engine::Event&) { popupQueueActive_ = false; });
  on(LobbyEvents::kDownload, [this](engine::Event& e) { onDownloadCallback(e); });
  on(ParentScene::kAdResult, [this](engine::Event&) { endDownloadAd(); });
  on(WebRequest::kGemClaimAnswer, [this](engine::Event& e) { callbackWebReqGemClaim(e); });
}

void LobbyScene::onLobbyPopupCloseCallback(engine::Event& event) {
  const auto* closed = event.data<LobbyPopupEventData>();
  const std::string name = closed ? closed->popupName : "";
  if (closed && closed->popup) closed->popup->clearPopupName();
  LobbyItem* fresh = LobbyModel::getInstance()->getNewSlot();
  if (name == "slotNewPopup" && closed->result == 1 && fresh) {
    onTouchSlot(fresh);
    popupQueueActive_ = false;
  }
  if (name == "tutorialSlotPopup") popupQueueActive_ = false;
  refrehsInboxBadge();
  if (popupQueueActive_) showPopup();
}

// ---- What is due

void LobbyScene::pushEntryPopups(bool first) {
  pushPopup("unseenPrizePopup");
  if (!first) return pushLaterPopups();
  if (GameUser::getInstance()->getTutorialSpin()) {
    pushPopup("tutorialSlotPopup");
  } else {
    pushFirstPopups();
  }
  checkSlotPopup();
  GameSetting::getInstance()->setLastLoginTime(getTimeSec());
  FBEvent::logEvent("m_Lobby_Enter");
}

void LobbyScene::pushFirstPopups() {
  GameUser* player = GameUser::getInstance();
  const LoginProtocol* login = LoginProtocol::getInstance();
  const bool welcome = player->isEnablePopup(kWelcomeBackBit);
  if (welcome) {
    pushPopup("welcomeBackPopup");
    player->clearPopup();
  }
  if (player->remainDailyBonusTime() == 0 || GameSetting::getInstance()->getLastLoginTime() == 0) {
    dailyBonusIncreaseInbox_ = false;
    pushPopup("dailyBonus");
  }
  if (!login->getFiveClickMessage().empty()) pushPopup("fiveClickMessagePopup");
  if (login->getRewardJson()) pushPopup("fiveClickRewardPopup");
  if (player->getInboxTotalCount() > 0 || welcome) pushPopup("inbox");
  if (player->remainDailySpinTime() == 0) pushPopup("dailySpin");
  askForNotifications();
  if (player->hasTTLReplay()) pushPopup("ttlReplyMsgPopup");
  if (hasWebPopups()) pushPopup("webPopup");
  pushVipPopups();
}

void LobbyScene::pushLaterPopups() {
  const GameUser* player = GameUser::getInstance();
  if (player->remainDailyBonusTime() == 0) {
    dailyBonusIncreaseInbox_ = true;
    pushPopup("dailyBonus");
  }
  if (hasWebPopups()) pushPopup("webPopup");
  clearRemoveSlotItem();
  if (player->hasTTLReplay()) pushPopup("ttlReplyMsgPopup");
  pushVipPopups();
  showPullPopup();
}

void LobbyScene::pushVipPopups() {
  GameUser* player = GameUser::getInstance();
  const bool member = player->getLevel() >= kGrownUp;
  if (player->isChangeVipClass() && member) return pushPopup("vipCongPopup");
  if (VIP* record = player->getVIP()) {
    const bool gem = record->isNewGem() && member, coupon = record->isNewCoupon() && member;
    record->clearResetGem();
    record->clearResetCoupon();
    if (gem) return pushPopup("vipRewardPopup");
    if (coupon) return pushPopup("vipNewCouponPopup");
  }
  if (player->getChangeVipDropNoti() && member) {
    pushPopup("vipDropPopup");
    player->setChangeVipDropNoti(false);
  }
}

void LobbyScene::showPullPopup() {
  const GameUser* player = GameUser::getInstance();
  GameSetting* setting = GameSetting::getInstance();
  if (!player->getAppPopup()) return;
  askForNotifications();
  if (!player->isFacebookUser() && setting->isLastFBConnectNoti()) pushPopup("fbConnectPopup");
  if (setting->havingFunNoti()) pushPopup("havingFunPopup");
  if (player->getGreatWinOffer10MinutePopup()) {
    pushPopup("winoffer10Minute");
  } else {
    checkPurchasePopup();
  }
  checkLuckyValutPopup();
  checkSlotPopup();
}

// With or without an offer, but only after half a day.
void LobbyScene::checkPurchasePopup() {
  const bool asked = GameUser::getInstance()->getLevel() >= kGrownUp;
  if (asked && GameSetting::getInstance()->checkCoinShopPopupTime()) pushPopup("coinShopPopup");
}

// Worth a word: a vault that can be opened, or vaults of which none has been started.
void LobbyScene::checkLuckyValutPopup() {
  if (GameUser::getInstance()->getLevel() < kGrownUp) return;
  int held = 0, started = 0, ready = 0;
  for (const stLuckyVaultBox& box : LuckyVaultData::getInstance()->getLuckyVaultBoxs()) {
    if (box.kind == 0) continue;
    ++held;
    started += box.open;
    ready += box.open && box.remainTime() == 0;
  }
  if (ready > 0 || (held > 0 && started == 0)) return pushPopup("luckyVaultPopup");
  std::erase(popupQueue_, "luckyVaultPopup");
}

void LobbyScene::checkSlotPopup() {
  const DVSlotData* open = DVSlotData::getInstance();
  GameSetting* setting = GameSetting::getInstance();
  const int fresh = open->getNewSlotKind(), coming = open->getCommingSoonSlotKind();
  if (fresh > 0 && setting->checkNewSlot(fresh)) pushPopup("slotNewPopup");
  if (coming > 0 && setting->checkCommingSoonSlot(coming)) pushPopup("slotCommingSoonPopup");
}
