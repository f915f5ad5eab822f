#include "bonus/welcome_bonus.h"

#include <algorithm>

#include "base/times.h"
#include "bonus/ads_popups.h"
#include "bonus/welcome_pick_game.h"
#include "engine/files.h"
#include "engine/scenefile.h"
#include "model/ads_zones.h"
#include "model/game_user.h"
#include "session/web_request.h"
#include "ui/message_layer.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/scene_resource.h"

namespace {

constexpr char kZone[] = "welcomebonus";
constexpr int kDays = 5;
constexpr engine::Vec2 kHand[kDays] = {{-370, 0}, {-180, 30}, {0, 60}, {190, 90}, {370, 120}};
constexpr engine::Vec2 kTomorrow[kDays] = {{-368, -19}, {-185, 10}, {0, 40}, {187, 74}, {371, 109}};

bool isPickDay(int newDays) {
  return newDays == 2 || newDays == 4;
}

void playAt(engine::Node* marker, engine::Vec2 place, const char* movement) {
  marker->setVisible(true);
  marker->setPosition(place);
  marker->stopActions();
  if (engine::Timeline* t = engine::Timeline::create(movement)) {
    marker->run(t);
    t->play(true);
  }
}

void showFirst(const std::vector<engine::Node*>& marks, int count) {
  for (int i = 0; i < std::min(count, kDays); ++i) marks[static_cast<size_t>(i)]->setVisible(true);
}

}  // namespace

bool WelcomeBonusLayer::init() {
  if (!PopupLayer::init()) return false;
  on("dailyBonusClick", [this](engine::Event& e) { onResponseDailyBonus(e.data<jsonw::Document>()); });
  on("ADS::EVENT::POPUP::RESULT", [this](engine::Event& e) { onCallbackAdsResult(e.data<jsonw::Document>()); });
  return true;
}

// ---- The track

bool WelcomeBonusLayer::setJsonData(const jsonw::Document* answer) {
  if (!answer || jsonw::GetString(*answer, "kind") != "featured") return false;
  newDays_ = jsonw::GetInt(*answer, "new_days", -1);
  dayLeft_ = jsonw::GetInt(*answer, "day_left", -1);
  remainTime_ = jsonw::GetInt64(*answer, "remain_time", -1);
  if (newDays_ < 0 || dayLeft_ < 0 || remainTime_ < 0 || jsonw::GetInt(*answer, "old_days", -1) < 0) return false;
  if (newDays_ > kDays || (newDays_ == kDays && remainTime_ == 0)) return false;
  GameUser::getInstance()->setDailyBonusTime(getTimeSec(), remainTime_);
  if (!findTrack()) return false;
  showToday();
  return true;
}

bool WelcomeBonusLayer::findTrack() {
  if (!build("popup/bonus/welcome/WelcomeBonusNode.csb", {{"btnGood", goodButton_},
                                                          {"btnGood", [this] { closePopup(false); }},
                                                          {"aniClickHand", handNode_},
                                                          {"aniTomorrow", tomorrowNode_},
                                                          {"collectBtn", collectButton_},
                                                          {"collectBtn", [this] { ask(false); }},
                                                          {"adsBtn", adsButton_},
                                                          {"adsBtn", [this] { ask(true); }}}))
    return false;
  engine::Node* left = root()->child("bmLeftDay");
  if (!left) return false;
  engine::setText(left, std::to_string(dayLeft_));
  engine::setText(adsButton_->child("Text"), "x" + AdsZones::getAdsMultiple(kZone, 0, 0));
  const std::pair<const char*, std::vector<engine::Node*>*> marks[] = {{"Label_today_%d", &todayLabels_},
                                                                       {"Label_tomorrow_%d", &tomorrowLabels_},
                                                                       {"Clear_bg_%d", &clearBgs_},
                                                                       {"Clear_txt_%d", &clearTexts_}};
  for (const auto& [name, list] : marks) {
    for (int day = 1; day <= kDays; ++day) {
      engine::Node* mark = root()->child(engine::strf(name, day));
      if (!mark) return false;
      mark->setVisible(false);
      list->push_back(mark);
    }
  }
  return true;
}

void WelcomeBonusLayer::showToday() {
  const bool due = remainTime_ == 0;
  const int today = due ? newDays_ : std::max(newDays_ - 1, 0);
  goodButton_->setVisible(!due);
  collectButton_->setVisible(due);
  adsButton_->setVisible(due);
  handNode_->setVisible(false);
  tomorrowNode_->setVisible(false);
  if (due) {
    animationHand(today);
    if (isPickDay(newDays_ + 1)) {
      adsButton_->setVisible(false);
      collectButton_->setX(0);
    }
  } else {
    animationTomorrow(today + 1);
  }
  todayLabels_[static_cast<size_t>(today)]->setVisible(true);
  if (today + 1 < kDays) tomorrowLabels_[static_cast<size_t>(today) + 1]->setVisible(true);
  showFirst(clearBgs_, newDays_);
  showFirst(clearTexts_, newDays_);
}

void WelcomeBonusLayer::showCollected() {
  animationTomorrow(newDays_);
  goodButton_->setVisible(true);
  showFirst(clearBgs_, newDays_);
  showFirst(clearTexts_, newDays_);
}

void WelcomeBonusLayer::animationHand(int index) {
  playAt(handNode_, kHand[index], "popup/bonus/welcome/aniClickHand.csb");
}

void WelcomeBonusLayer::animationTomorrow(int index) {
  if (index < kDays) playAt(tomorrowNode_, kTomorrow[index], "popup/bonus/welcome/aniTomorrow.csb");
}

// ---- Collecting

void WelcomeBonusLayer::ask(bool ad) {
  adsSelected_ = ad;
  collectButton_->setVisible(false);
  adsButton_->setVisible(false);
  WebRequest::requestDailyBonusClick();
}

void WelcomeBonusLayer::onResponseDailyBonus(const jsonw::Document* answer) {
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->setVisibleProcessingLayer(false);
  const int64_t pay = answer ? jsonw::GetInt64(*answer, "pay") : 0;
  const int days = answer ? jsonw::GetInt(*answer, "new_days", -1) : -1;
  const int left = answer ? jsonw::GetInt(*answer, "day_left", -1) : -1;
  if (pay < 1 || days < 0 || days > kDays || left < 0 || jsonw::GetInt(*answer, "old_days", -1) < 0 ||
      !jsonw::getValue(*answer, "proto") || jsonw::GetString(*answer, "kind") != "featured")
    return closePopup(false);
  payCoin_ = pay;
  newDays_ = days;
  dayLeft_ = left;
  if (jsonw::getValue(*answer, "remain_time"))
    GameUser::getInstance()->setDailyBonusTime(getTimeSec(), jsonw::GetInt64(*answer, "remain_time"));
  engine::setText(root()->child("bmLeftDay"), std::to_string(dayLeft_));
  handNode_->stopActions();
  handNode_->setVisible(false);
  goodButton_->setVisible(true);
  if (isPickDay(newDays_)) return openPickGame(answer);
  credit();
  showCollected();
  if (adsSelected_) startAd();
}

void WelcomeBonusLayer::openPickGame(const jsonw::Document* answer) {
  WelcomePickGameLayer* game = WelcomePickGameLayer::create();
  if (!game || !game->setJsonData(answer)) return;
  game->setCallBackFunc2([this](PopupLayer*, int result) { callbackPickGameClose(result); });
  game->showPopup(parent());
}

// The plain present is the player's in any case; an ad adds to it.
void WelcomeBonusLayer::callbackPickGameClose(int result) {
  showCollected();
  credit();
  if (result == 1) startAd();
}

void WelcomeBonusLayer::credit() {
  if (auto* scene = dynamic_cast<ParentScene*>(parent()))
    scene->setCoinTopParticleAction(GameUser::getInstance()->getCoin() + static_cast<uint64_t>(payCoin_), 0, 1);
}

// ---- The ad

void WelcomeBonusLayer::startAd() {
  adsSelected_ = true;
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->showAds(kZone);
}

void WelcomeBonusLayer::onCallbackAdsResult(const jsonw::Document* answer) {
  if (!answer || !adsSelected_ || jsonw::GetString(*answer, "rewardType") != kZone) return;
  adsSelected_ = false;
  const int error = jsonw::GetInt(*answer, "errorCode", -1);
  if (error != 0) {
    presentPopup(MessageLayer::create(
        MessageLayer::Ok, error == 2 ? "You have already received coins for this.\nPlease try after a moment."
                                     : "Please try after a moment or contact us."));
    return;
  }
  setVisible(false);
  showBgLayer(false);
  presentPopup(AdsResultPopupLayer::create(kZone, jsonw::GetInt64(*answer, "originCoin"),
                                           jsonw::GetInt64(*answer, "rewardCoin")),
               [this](int) { closePopup(false); });
}
