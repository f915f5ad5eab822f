#pragma once

// The daily present. This waits for the server's answer and then makes room for what came: the welcome days of a new
// player, or the calendar.
#include "base/json.h"
#include "engine/core/event.h"
#include "ui/popup_layer.h"

class DailyBonusWrapperLayer : public PopupLayer {
 public:
  static DailyBonusWrapperLayer* create() { return engine::make<DailyBonusWrapperLayer>(); }
  bool init() override;
  void setAutoCheck(bool on) { autoCheck_ = on; }          // closes unseen when there is nothing to collect
  void setIncreaseInbox(bool on) { increaseInbox_ = on; }  // only kept: nothing depends on it
  void setVisible(bool on) override;
  void closePopup(bool force) override;

 private:
  void onTimeoutCallback(float elapsed);
  void onDailyBonusCallback(const jsonw::Document* answer);
  bool hasNothing(const jsonw::Document& answer) const;
  void giveUp();
  void giveWayTo(PopupLayer* next);

  static constexpr float kMaxSeconds = 30;
  engine::Node* overlay_ = nullptr;
  engine::Label* timeoutText_ = nullptr;
  float timeOut_ = kMaxSeconds;
  bool autoCheck_ = false, increaseInbox_ = false;
};
