/*
 * Shows a track of five daily presents and collects the one that is due. setJsonData checks the
 * data, builds the nodes and draws the current day; a collect button then leads through ask to a
 * request, whose answer arrives as an event in onResponseDailyBonus. From there credit runs at
 * once, or after the pick game closes. newDays_ moves on when the answer is accepted, so it leaves
 * out the due day before that point and includes it afterwards. prize_ holds the win from the
 * answer until credit collects it.
 */
#include "bonus/welcome_bonus.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/times.h"
#include "bonus/catch_up.h"
#include "bonus/welcome_pick_game.h"
#include "engine/core/log.h"
#include "model/ads_zones.h"
#include "model/game_user.h"
#include "session/web_request.h"
#include "ui/gains.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"
#include "ui/timeline_loop.h"

namespace {

constexpr int kWelcomeDays = 5;
// Both tables are indexed from 0, so day 1 is at index 0.
constexpr engine::Vec2 kHand[kWelcomeDays] = {{-370, 0}, {-180, 30}, {0, 60}, {190, 90}, {370, 120}};
constexpr engine::Vec2 kTomorrow[kWelcomeDays] = {{-368, -19}, {-185, 10}, {0, 40}, {187, 74}, {371, 109}};

// Takes the count with the day in question included: newDays_ + 1 before collecting, newDays_
// after.
bool isPickDay(int newDays) {
  return newDays == 2 || newDays == 4;
}

void playAt(engine::Node* marker, engine::Vec2 place, const char* movement) {
  marker->setVisible(true);
  marker->setPosition(place);
  // Stops what the marker was running, so that a second call does not leave two loops on it.
  marker->stopActions();
  loopTimeline(marker, movement);
}

void showFirst(const std::vector<engine::Node*>& marks, int count) {
  // The list must already hold five marks, as findTrack leaves it; a count of 0 shows none.
  for (int i = 0; i < std::min(count, kWelcomeDays); ++i) marks[static_cast<size_t>(i)]->setVisible(true);
}

}  // namespace

bool WelcomeBonusLayer::init() {
  if (!PopupLayer::init()) return false;
  on(WebRequest::kDailyBonusClickAnswer, [this](engine::Event& e) { onResponseDailyBonus(e.data<jsonw::Document>()); });
  on(ParentScene::kAdResult, [this](engine::Event& e) { onCallbackAdsResult(e); });
  return true;
}

// ---- The track

bool WelcomeBonusLayer::setJsonData(const jsonw::Document* answer) {
  if (!answer || jsonw::GetString(*answer, "kind") != "featured") return false;
  // The default of -1 makes a missing field fail the same check as a negative one. The value of
  // old_days is not used, but it has to be there.
  newDays_ = jsonw::GetInt(*answer, "new_days", -1);
  dayLeft_ = jsonw::GetInt(*answer, "day_left", -1);
  remainTime_ = jsonw::GetInt64(*answer, "remain_time", -1);
  if (newDays_ < 0 || dayLeft_ < 0 || remainTime_ < 0 || jsonw::GetInt(*answer, "old_days", -1) < 0) return false;
  // Five days collected with time still running can be shown, as today is then index 4. With no
  // time left, today would be index 5, past the end of the lists.
  if (newDays_ > kWelcomeDays || (newDays_ == kWelcomeDays && remainTime_ == 0)) return false;
  // Stored before the nodes are built, so the player's bonus time is up to date even if the popup
  // cannot be shown.
  GameUser::getInstance()->setDailyBonusTime(getTimeSec(), remainTime_);
  // The amounts and marks below need the nodes found here.
  if (!findTrack()) return false;
  if (const jsonw::Value* pays = jsonw::getArray(*answer, "pays")) {
    int day = 0;
    // Days on the cards count from 1. An amount that cannot be read becomes 0 and shows as "?".
    for (const jsonw::Value& pay : pays->GetArray()) showAmount(++day, jsonw::amount(pay).value_or(0));
  }
  showToday();
  return true;
}

void WelcomeBonusLayer::showAmount(int day, uint64_t coins) {
  engine::setText(root()->find(engine::strf("day_%d/amount", day)), coins > 0 ? getCurrencyString(coins) : "?");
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
  engine::setText(adsButton_->child("Text"), "x" + AdsZones::getAdsMultiple(ad_.zone, 0, 0));
  const std::pair<const char*, std::vector<engine::Node*>*> marks[] = {{"Label_today_%d", &todayLabels_},
                                                                       {"Label_tomorrow_%d", &tomorrowLabels_},
                                                                       {"Clear_bg_%d", &clearBgs_},
                                                                       {"Clear_txt_%d", &clearTexts_}};
  // Fills the four lists in day order, so day n sits at index n - 1. One missing mark fails the
  // whole popup, which lets later code index the lists without checks.
  for (const auto& [name, list] : marks) {
    for (int day = 1; day <= kWelcomeDays; ++day) {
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
  // Index of the day to mark. With 2 days collected and a present due it is 2, the third day;
  // while waiting it is 1, the day just collected, and the tomorrow marker goes to index 2. The
  // max keeps 0 collected days from giving -1.
  const int today = due ? newDays_ : std::max(newDays_ - 1, 0);
  goodButton_->setVisible(!due);
  collectButton_->setVisible(due);
  adsButton_->setVisible(due);
  handNode_->setVisible(false);
  tomorrowNode_->setVisible(false);
  if (due) {
    animationHand(today);
    // On a pick day the ad is offered inside the pick game instead, so the collect button stands
    // alone in the middle. With 1 day collected, the due day is 2 and this applies.
    if (isPickDay(newDays_ + 1)) {
      adsButton_->setVisible(false);
      collectButton_->setX(0);
    }
  } else {
    animationTomorrow(today + 1);
  }
  todayLabels_[static_cast<size_t>(today)]->setVisible(true);
  // The fifth day has no label after it.
  if (today + 1 < kWelcomeDays) tomorrowLabels_[static_cast<size_t>(today) + 1]->setVisible(true);
  showFirst(clearBgs_, newDays_);
  showFirst(clearTexts_, newDays_);
}

void WelcomeBonusLayer::showCollected() {
  // newDays_ already counts the present just taken, so as an index it points to the following day.
  // After the fifth, animationTomorrow does nothing.
  animationTomorrow(newDays_);
  goodButton_->setVisible(true);
  showFirst(clearBgs_, newDays_);
  showFirst(clearTexts_, newDays_);
}

void WelcomeBonusLayer::animationHand(int index) {
  // The index is not checked here: it must be below 5, which setJsonData ensures for a day that is
  // due.
  playAt(handNode_, kHand[index], "popup/bonus/welcome/aniClickHand.csb");
}

void WelcomeBonusLayer::animationTomorrow(int index) {
  if (index < kWelcomeDays) playAt(tomorrowNode_, kTomorrow[index], "popup/bonus/welcome/aniTomorrow.csb");
}

// ---- Collecting

void WelcomeBonusLayer::ask(bool ad) {
  // The request does not carry this choice, so it is kept until the answer comes.
  adsSelected_ = ad;
  // Both buttons go before the request is sent, so the present cannot be asked for twice.
  collectButton_->setVisible(false);
  adsButton_->setVisible(false);
  if (!WebRequest::requestDailyBonusClick()) closePopup(false);
}

void WelcomeBonusLayer::onResponseDailyBonus(const jsonw::Document* answer) {
  // Taken down before the answer is checked, so a refused answer does not leave the processing
  // layer up.
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->setVisibleProcessingLayer(false);
  // Without an answer pay is 0, and the check below stops at its first term before it reads
  // through the null pointer.
  const int64_t pay = answer ? jsonw::GetInt64(*answer, "pay") : 0;
  const int days = answer ? jsonw::GetInt(*answer, "new_days", -1) : -1;
  const int left = answer ? jsonw::GetInt(*answer, "day_left", -1) : -1;
  if (pay < 1 || days < 0 || days > kWelcomeDays || left < 0 || jsonw::GetInt(*answer, "old_days", -1) < 0 ||
      !jsonw::getValue(*answer, "proto") || jsonw::GetString(*answer, "kind") != "featured") {
    catchUpOnBalance();
    return closePopup(false);
  }
  payCoin_ = pay;
  GameUser::getInstance()->coins().win(prize_, static_cast<uint64_t>(pay));
  newDays_ = days;
  dayLeft_ = left;
  // This field is optional here: without it the stored bonus time stays as it was.
  if (jsonw::getValue(*answer, "remain_time"))
    GameUser::getInstance()->setDailyBonusTime(getTimeSec(), jsonw::GetInt64(*answer, "remain_time"));
  engine::setText(root()->child("bmLeftDay"), std::to_string(dayLeft_));
  handNode_->stopActions();
  handNode_->setVisible(false);
  goodButton_->setVisible(true);
  // newDays_ now includes today's present, so 2 and 4 match directly.
  if (isPickDay(newDays_)) return openPickGame(answer);
  credit(adsSelected_);
}

void WelcomeBonusLayer::openPickGame(const jsonw::Document* answer) {
  WelcomePickGameLayer* game = WelcomePickGameLayer::create();
  // If the game cannot be made or refuses the data, the coins are still credited, without an ad.
  if (!game || !game->setJsonData(answer)) return credit(false);
  game->setCallBackFunc2([this](PopupLayer*, int result) { callbackPickGameClose(result); });
  game->showPopup(parent());
}

void WelcomeBonusLayer::callbackPickGameClose(int result) {
  // Result 1 comes from the game's ad button, 0 from its collect button.
  credit(result == 1);
}

// The plain present is the player's in any case; an ad adds to it.
void WelcomeBonusLayer::credit(bool withAd) {
  const auto coins = static_cast<uint64_t>(payCoin_);
  showCollected();
  // On a pick day this replaces the "?" on the card with the amount won.
  showAmount(newDays_, coins);
  engine::setText(root()->find("collected/amount"), getCurrencyString(coins, "+"));
  engine::setVisible(root()->child("collected"), true);
  collectCoins(prize_);
  if (withAd) ad_.start();
}

void WelcomeBonusLayer::onCallbackAdsResult(engine::Event& event) {
  // Two outcomes are handed over: the first only hides the popup and its background, the second
  // closes it.
  ad_.ended(
      event,
      [this] {
        setVisible(false);
        showBgLayer(false);
      },
      [this] { closePopup(false); });
}
