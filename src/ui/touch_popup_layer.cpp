#include "ui/touch_popup_layer.h"

bool TouchPopupLayer::init() {
  if (!engine::Layer::init()) return false;
  listenTouch({.began = [this](const engine::TouchInfo& t) { return onTouchBegan(t); },
               .ended = [this](const engine::TouchInfo& t) { onTouchEnded(t); }});
  return true;
}

void TouchPopupLayer::onTouchEnded(const engine::TouchInfo&) {
  if (const Callback f = callback_) f(this);
}

void TouchPopupLayer::closePopup() {
  setVisible(false);
  removeFromParent();
}
