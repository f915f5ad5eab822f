#pragma once

// The overlay that a popup lays over itself while a purchase, a gift or a bonus is on its way. When the wait is over
// time it hides itself and raises "ProgressingTimeoutEvent".
#include "engine/widgets/widgets.h"

class ProgressingLayer : public engine::Layout {
 public:
  static constexpr char kTimeout[] = "ProgressingTimeoutEvent";

  static ProgressingLayer* create() { return engine::make<ProgressingLayer>(); }
  // In front of all that lies in the popup, and hidden. Null: it cannot be made.
  static ProgressingLayer* over(engine::Node* popup);
  bool init() override;
  void setTimeOut(float seconds) { timeOut_ = seconds; }  // for the next wait only; every hide goes back to 60
  void setVisible(bool on) override;
  void onTimeoutCallback(float elapsed);

 private:
  static constexpr float kUsualTimeOut = 60;
  engine::Node* root_ = nullptr;
  engine::Text* timeoutText_ = nullptr;
  float timeOut_ = kUsualTimeOut;
};
