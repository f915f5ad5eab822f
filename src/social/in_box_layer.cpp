/*
 * Builds the inbox popup, asks for its gifts and keeps list, badge and empty notice in agreement.
 * Casino gifts and the counts are requested together; the answer with the counts then starts the
 * request for friends' gifts if the player uses Facebook. Both lists are appended to gifts_, in
 * whichever order they arrive, and refreshInBoxState follows each change. Flags record which lists
 * have come, because the inbox may not be called empty before that. Gifts are held by unique_ptr,
 * so pointers kept by claims stay valid while the list grows, but not after clear.
 */
#include "social/in_box_layer.h"

#include <algorithm>

#include "engine/anim/action.h"
#include "engine/core/event.h"
#include "model/ads_zones.h"
#include "model/game_user.h"
#include "model/gift.h"
#include "net/game_web.h"
#include "session/facebook/fb_api.h"
#include "session/web_request.h"
#include "ui/custom_message_layer.h"
#include "ui/friend_image_cache.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

constexpr float kLetterHeight = 119;
constexpr int64_t kFirst = 9999999999;  // a time after all others
constexpr char kFriendList[] = "event_friend_gift_list";

}  // namespace

bool InBoxLayer::init() {
  engine::Node* view = nullptr;
  engine::Button* close = nullptr;
  const auto sendGifts = [this] {
    PopupLayer* friends = createPopup("friends");
    switchPopup(friends);
    closePopup();
    presentPopup(friends);
  };
  // A name appears twice where both the node and its touch handler are wanted.
  if (!PopupLayer::init() ||
      !build("popup/inbox/InBoxLayer.csb", {{"inboxView", view},
                                            {"inboxEmptyNode", emptyNode_},
                                            {"inboxEmptyNode/btnSend", sendGifts},
                                            {"collectAllBtn", collectAllButton_},
                                            {"collectAllBtn", [this] { onTouchCollectAllBtn(); }},
                                            {"closeBtn", close},
                                            {"closeBtn", [this] { onTouchCloseBtn(); }}}))
    return false;
  setCloseButton(close);
  progressLayer_ = ProgressingLayer::over(this);
  // The table and the progress layer must exist before reloadInBox uses them, and listen comes
  // before it so that no answer is missed.
  if (!progressLayer_ || !addTable(view)) return false;
  listen();
  reloadInBox();
  return true;
}

bool InBoxLayer::addTable(engine::Node* view) {
  table_ = Table::create("popup/inbox/GiftCollectCell.csb", view->size(), 0);
  if (!table_) return false;
  table_->setCellSize({view->size().w, kLetterHeight});
  table_->setGap(0);
  table_->addButtonTouchEventListener([this](engine::Widget* button, engine::Touch phase) {
    // Acts when the finger is lifted, so one tap collects once.
    if (phase == engine::Touch::Ended) onTouchCollectBtn(button);
  });
  view->add(table_->getTableView());
  return true;
}

void InBoxLayer::listen() {
  const struct {
    const char* event;
    void (InBoxLayer::*read)(Answer);
  } answers[] = {{Gift::kServerCount, &InBoxLayer::onPiluGiftCountCallback},
                 {kAck, &InBoxLayer::onPiluGiftAckCallback},
                 {kCoupon, &InBoxLayer::onPiluCouponCallback},
                 {kFriendList, &InBoxLayer::onFriendGiftList},
                 {kFriendGet, &InBoxLayer::onFriendGiftGet},
                 {kGiftPay, &InBoxLayer::onFBGiftPiluPayCallback},
                 {kFiveClick, &InBoxLayer::onFiveClickDailyBonusCallback},
                 {ParentScene::kAdResult, &InBoxLayer::onAdsResult}};
  for (const auto& a : answers) {
    // The member pointer is copied into the handler, since the array is gone when listen returns.
    on(a.event, [this, read = a.read](engine::Event& e) { (this->*read)(e.data<jsonw::Document>()); });
  }
  on(ProgressingLayer::kTimeout, [this](engine::Event&) { onProgressingTimeoutCallback(); });
  // Registered apart from the others because its data is a FacebookResult, not a JSON document.
  on(FBApi::kSend, [this](engine::Event& e) { onFBSendGiftCallback(e.data<FacebookResult>()); });
}

void InBoxLayer::onTouchCloseBtn() {
  FriendImageCache::stopWaiting();
  closePopup();
}

// Who only waits for the list may leave.
void InBoxLayer::waitingForNetwork(bool on) {
  // Three cases: while gifts are taken, the screen is dimmed, touches are caught and closing is
  // off; while a list loads, the layer shows without dimming or catching; otherwise it is hidden.
  const bool taking = on && isBusy();
  setCloseEnabled(!taking);
  progressLayer_->setTouchable(taking);
  progressLayer_->setFill({0, 0, 0, static_cast<uint8_t>(taking ? 128 : 0)});
  progressLayer_->setVisible(on);
}

// ---- The list

void InBoxLayer::clear() {
  gifts_.clear();
  collecting_.clear();
  // Open claims are blanked, not removed: their answers are still to come and must each use up one
  // entry. Blanking also drops the pointers to gifts deleted above.
  for (auto& [event, open] : claims_) std::ranges::fill(open, Claim{});
  piluListed_ = friendsAsked_ = friendsListed_ = fbGiftLimited_ = false;
  table_->setData(gifts_);
}

void InBoxLayer::reloadInBox() {
  clear();
  emptyNode_->setVisible(false);
  setEnabledCollectAllButton(false);
  waitingForNetwork(true);
  WebRequest::requestPiluMsg("allcount", "get", Gift::kServerCount, "");
  static unsigned lists = 0;  // an inbox that was closed before its list came must not trouble the next one
  // Each load listens to an event name of its own, such as "piluGiftGet 1" and then "piluGiftGet
  // 2".
  const std::string list = "piluGiftGet " + std::to_string(++lists);
  on(list, [this](engine::Event& e) { onPiluGiftGetCallback(e.data<jsonw::Document>()); });
  // A request that could not be made is treated like a failed answer and offers a retry.
  if (!WebRequest::requestPiluMsg("all", "get", list, "")) onPiluGiftGetCallback(nullptr);
}

void InBoxLayer::onPiluGiftCountCallback(Answer answer) {
  if (!GameWeb::isHttpError(answer)) player().setInBoxInfo(answer);
  // Failed counts do not stop the friends' list from being requested, but a repeated answer does
  // not request it twice.
  if (std::exchange(friendsAsked_, true)) return;  // the lobby asks for these counts too
  // If the request fails, the null answer marks the friends' list as arrived with nothing in it;
  // otherwise isEmpty would stay false.
  if (player().isFacebookUser() && !WebRequest::requestFriendGiftList(kFriendList)) onFriendGiftList(nullptr);
}

void InBoxLayer::onPiluGiftGetCallback(Answer answer) {
  waitingForNetwork(false);
  if (GameWeb::isHttpError(answer) || !answer->IsArray()) return offerRetry();
  // The flag is set after the error check, so a failed load can still be repeated.
  if (std::exchange(piluListed_, true)) return;  // reloaded meanwhile
  std::vector<std::unique_ptr<Gift>> news;
  if (AdsZones::isAdsActive("inbox")) {
    news.push_back(Gift::create(Gift::Ads, nullptr));
    news.back()->setDt(kFirst);
  }
  for (const jsonw::Value& entry : answer->GetArray()) {
    if (auto gift = Gift::create(Gift::Pilu, entry)) news.push_back(std::move(gift));
  }
  // Newest first, with the video on top thanks to its late time. The stable sort keeps the
  // server's order among gifts of equal time.
  std::stable_sort(news.begin(), news.end(), [](const auto& a, const auto& b) { return a->getDt() > b->getDt(); });
  std::move(news.begin(), news.end(), std::back_inserter(gifts_));
  table_->setData(gifts_);
  refreshInBoxState();
}

// Limited gifts and those being collected still count; a gift leaves the count when it is
// Collected.
int InBoxLayer::waiting(Gift::GiftType type) const {
  return static_cast<int>(std::ranges::count_if(gifts_, [type](const auto& gift) {
    return gift->getGiftType() == type && gift->getGiftState() != Table::Collected;
  }));
}

bool InBoxLayer::isEmpty() const {
  // Players without Facebook get no friends' list, so theirs is not waited for.
  const bool settled = piluListed_ && (friendsListed_ || !player().isFacebookUser());
  return settled && waiting(Gift::Pilu) + waiting(Gift::Facebook) + waiting(Gift::Ads) == 0;
}

// The badge counts what the server counts, so not the video.
void InBoxLayer::refreshInBoxState() {
  // Until a list has come, its count here would be 0 and would overwrite the number known from the
  // server.
  if (piluListed_) player().setPiluGiftCount(waiting(Gift::Pilu));
  if (friendsListed_) player().setFBGiftCount(waiting(Gift::Facebook));
  checkFbGift();
  // The counts above are updated first, so that the alert and the listeners of kCounted can read
  // the new ones.
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->setTopInboxAlert();
  engine::raise(Gift::kCounted);
  emptyNode_->setVisible(isEmpty());
  table_->getTableView()->setVisible(!isEmpty());
}

// With the next frame: the first answer may be there before this popup is shown.
void InBoxLayer::offerRetry() {
  run(engine::act::call([this] {
    // The message can outlive the inbox, so its handler holds a weak reference and does nothing
    // once the inbox is gone.
    const engine::Weak<InBoxLayer> inbox(this);
    presentPopup(CustomMessageLayer::createNetworkError("Try again", "Close"), [inbox](int result) {
      // Result 1 closes the inbox; any other result loads it again.
      if (inbox) result == 1 ? inbox->closePopup() : inbox->reloadInBox();
    });
  }));
}
