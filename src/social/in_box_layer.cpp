#include "social/in_box_layer.h"

#include <algorithm>

#include "engine/anim/action.h"
#include "engine/core/event.h"
#include "model/ads_zones.h"
#include "model/game_user.h"
#include "net/game_web.h"
#include "session/web_request.h"
#include "ui/custom_message_layer.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

constexpr float kRowHeight = 119;
constexpr int64_t kFirst = 9999999999;  // a time after all others
constexpr char kFriendList[] = "event_friend_gift_list";

GameUser& player() {
  return *GameUser::getInstance();
}

}  // namespace

bool InBoxLayer::init() {
  engine::Node* view = nullptr;
  engine::Button* close = nullptr;
  const auto sendGifts = [this] {
    closePopup();
    openPopup("friends");
  };
  if (!PopupLayer::init() ||
      !build("popup/inbox/InBoxLayer.csb", {{"inboxView", view},
                                            {"inboxEmptyNode", emptyNode_},
                                            {"inboxEmptyNode/btnSend", sendGifts},
                                            {"collectAllBtn", collectAllButton_},
                                            {"collectAllBtn", [this] { onTouchCollectAllBtn(); }},
                                            {"closeBtn", close},
                                            {"closeBtn", [this] { closePopup(); }}}))
    return false;
  setCloseButton(close);
  progressLayer_ = ProgressingLayer::over(this);
  if (!progressLayer_ || !addTable(view)) return false;
  listen();
  reloadInBox();
  return true;
}

bool InBoxLayer::addTable(engine::Node* view) {
  table_ = engine::makeOwned<Table>("popup/inbox/GiftCollectCell.csb", view->size(), 0);
  if (!table_) return false;
  table_->setCellSize({view->size().w, kRowHeight});
  table_->setGap(0);
  table_->addButtonTouchEventListener([this](engine::Widget* button, engine::Touch phase) {
    if (phase == engine::Touch::Ended) onTouchCollectBtn(button);
  });
  view->add(table_->getTableView());
  return true;
}

void InBoxLayer::listen() {
  const struct {
    const char* event;
    void (InBoxLayer::*read)(Answer);
  } answers[] = {{"piluGiftCount", &InBoxLayer::onPiluGiftCountCallback},
                 {"piluGiftGet", &InBoxLayer::onPiluGiftGetCallback},
                 {"piluGiftAck", &InBoxLayer::onPiluGiftAckCallback},
                 {"dailyCouponEvent", &InBoxLayer::onPiluCouponCallback},
                 {kFriendList, &InBoxLayer::onFriendGiftList},
                 {"event_friend_gift_get", &InBoxLayer::onFriendGiftGet},
                 {"ADS::EVENT::POPUP::RESULT", &InBoxLayer::onAdsResult}};
  for (const auto& a : answers) {
    on(a.event, [this, read = a.read](engine::Event& e) { (this->*read)(e.data<jsonw::Document>()); });
  }
  on("ProgressingTimeoutEvent",
     [this](engine::Event&) { collecting_.empty() ? waitingForNetwork(false) : completeGift(false); });
}

void InBoxLayer::waitingForNetwork(bool on) {
  setCloseEnabled(!on);
  progressLayer_->setVisible(on);
}

// ---- The list

void InBoxLayer::reloadInBox() {
  gifts_.clear();
  collecting_.clear();
  piluGiftCount_ = fbGiftCount_ = answeredLoads_ = 0;
  fbGiftLimited_ = false;
  table_->setData(gifts_);
  emptyNode_->setVisible(false);
  checkFbGift();
  waitingForNetwork(true);
  WebRequest::requestPiluMsg("allcount", "get", "piluGiftCount", "");
  if (!WebRequest::requestPiluMsg("all", "get", "piluGiftGet", "")) onPiluGiftGetCallback(nullptr);
}

void InBoxLayer::onPiluGiftCountCallback(Answer answer) {
  if (!GameWeb::isHttpError(answer)) player().setInBoxInfo(answer);
  if (player().isFacebookUser() && !WebRequest::requestFriendGiftList(kFriendList)) onFriendGiftList(nullptr);
}

void InBoxLayer::onPiluGiftGetCallback(Answer answer) {
  ++answeredLoads_;
  waitingForNetwork(false);
  if (GameWeb::isHttpError(answer) || !answer->IsArray()) return offerRetry();
  std::vector<std::unique_ptr<Gift>> news;
  if (AdsZones::isAdsActive("inbox")) {
    news.push_back(Gift::create(Gift::Ads, nullptr));
    news.back()->setDt(kFirst);
  }
  for (const jsonw::Value& entry : answer->GetArray()) {
    if (auto gift = Gift::create(Gift::Pilu, entry)) news.push_back(std::move(gift));
  }
  std::stable_sort(news.begin(), news.end(), [](const auto& a, const auto& b) { return a->getDt() > b->getDt(); });
  piluGiftCount_ = static_cast<int>(news.size());
  std::move(news.begin(), news.end(), std::back_inserter(gifts_));
  table_->setData(gifts_);
  refreshInBoxState();
}

bool InBoxLayer::isEmpty() const {
  return answeredLoads_ >= (player().isFacebookUser() ? 2 : 1) && piluGiftCount_ <= 0 && fbGiftCount_ <= 0;
}

void InBoxLayer::refreshInBoxState() {
  player().setPiluGiftCount(piluGiftCount_);
  player().setFBGiftCount(fbGiftCount_);
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->setTopInboxAlert();
  engine::raise(Gift::kCounted);
  emptyNode_->setVisible(isEmpty());
  table_->getTableView()->setVisible(!isEmpty());
}

// With the next frame: the first answer may be there before this popup is shown.
void InBoxLayer::offerRetry() {
  run(engine::act::call([this] {
    const engine::Weak<InBoxLayer> inbox(this);
    presentPopup(CustomMessageLayer::createNetworkError("Try again", "Close"), [inbox](int result) {
      if (inbox) result == 1 ? inbox->closePopup() : inbox->reloadInBox();
    });
  }));
}
