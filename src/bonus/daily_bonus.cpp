#include "bonus/daily_bonus.h"

#include "bonus/catch_up.h"
#include "bonus/daily_bonus_week.h"
#include "bonus/welcome_bonus.h"
#include "engine/scenefile/scenefile.h"
#include "session/web_request.h"

namespace {
constexpr char kOverlay[] = "common/ProgressingLayer.csb", kTimer[] = "DailyBonusTimoutTimer";

bool isUsable(const jsonw::Document& answer) {
  return jsonw::GetString(answer, "proto") == "dailybonus" && !jsonw::GetString(answer, "kind").empty() &&
         jsonw::getValue(answer, "remain_time") && jsonw::getValue(answer, "new_days");
}
}  // namespace

bool DailyBonusWrapperLayer::init() {
  if (!PopupLayer::init() || !build(kOverlay, {{"timeoutText", timeoutText_}})) return false;
  overlay_ = root();
  setOpacity(128);
  setVisible(true);
  on(WebRequest::kDailyBonusAnswer, [this](engine::Event& e) { onDailyBonusCallback(e.data<jsonw::Document>()); });
  WebRequest::requestDailyBonus();
  return true;
}

void DailyBonusWrapperLayer::setVisible(bool on) {
  PopupLayer::setVisible(on);
  timers().cancel(kTimer);
  if (on) {
    timers().every(
        kTimer, 1, [this](float elapsed) { onTimeoutCallback(elapsed); }, 0.1f);
  } else {
    timeOut_ = kMaxSeconds;
    engine::stop(overlay_);
  }
}

void DailyBonusWrapperLayer::onTimeoutCallback(float elapsed) {
  engine::stop(overlay_);
  if (engine::Timeline* turn = engine::Timeline::create(kOverlay)) {
    overlay_->run(turn);
    turn->play(false);
  }
  timeOut_ -= elapsed;
  const int left = static_cast<int>(timeOut_);
  timeoutText_->setText(std::to_string(left));
  if (left > 0) return;
  setVisible(false);
  giveUp();
}

// The calendar's day is paid with the question, whatever becomes of the answer.
void DailyBonusWrapperLayer::giveUp() {
  pauseEvents();
  catchUpOnBalance();
  closePopup(false);
}

void DailyBonusWrapperLayer::closePopup(bool force) {
  timers().cancel(kTimer);
  PopupLayer::closePopup(force);
}

bool DailyBonusWrapperLayer::hasNothing(const jsonw::Document& answer) const {
  if (!autoCheck_) return false;
  return jsonw::GetString(answer, "kind") == "featured" ? jsonw::GetInt64(answer, "remain_time") > 0
                                                        : jsonw::GetInt(answer, "new_days") == 0;
}

void DailyBonusWrapperLayer::onDailyBonusCallback(const jsonw::Document* answer) {
  timers().cancel(kTimer);
  pauseEvents();  // one answer is enough
  if (!answer || !isUsable(*answer)) return giveUp();
  if (hasNothing(*answer)) return closePopup(false);
  if (jsonw::GetString(*answer, "kind") == "featured") {
    WelcomeBonusLayer* welcome = WelcomeBonusLayer::create();
    giveWayTo(welcome && welcome->setJsonData(answer) ? welcome : nullptr);
  } else {
    DailyBonusWeekLayer* calendar = DailyBonusWeekLayer::create();
    giveWayTo(calendar && calendar->setDailyBonusJson(answer) ? calendar : nullptr);
  }
}

// This one stays behind unseen and closes with its successor: only then does whoever opened it hear of the end.
void DailyBonusWrapperLayer::giveWayTo(PopupLayer* next) {
  if (!next || !parent()) return giveUp();
  stopActions();  // it may still be growing in
  setVisible(false);
  showBgLayer(false);
  next->setCallBackFunc2([this](PopupLayer*, int result) { closeWith(result); });
  next->showPopup(parent());
}
