#pragma once

// The overlay that a popup lays over itself while a purchase, a gift or a bonus is on its way. When the wait is over
// time it hides itself and raises "ProgressingTimeoutEvent".
#include "engine/widgets/widgets.h"

class ProgressingLayer : public engine::Layout {
 public:
  static ProgressingLayer* create() { return engine::make<ProgressingLayer>(); }
  static ProgressingLayer* over(
      engine::Node* popup);  // in front of all that lies in it, and hidden. Null: cannot be made
  bool init() override;
  void setTimeOut(float seconds) { timeOut_ = seconds; }  // for the next wait only; every hide goes back to 60
  float timeOut() const { return timeOut_; }
  void setVisible(bool on) override;
  void onTimeoutCallback(float elapsed);

 private:
  static constexpr float kUsualTimeOut = 60;
  engine::Node* root_ = nullptr;
  engine::Text* timeoutText_ = nullptr;
  float timeOut_ = kUsualTimeOut;
};
