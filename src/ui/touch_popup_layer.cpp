#include "ui/touch_popup_layer.h"

#include <algorithm>

bool TouchPopupLayer::init() {
  if (!engine::Layer::init()) return false;
  listenTouch({.began = [this](const engine::TouchInfo& t) { return onTouchBegan(t); },
               .ended = [this](const engine::TouchInfo& t) { onTouchEnded(t); }});
  return true;
}

bool TouchPopupLayer::onTouchBegan(const engine::TouchInfo& t) {
  const auto pressed = [&t](const engine::Widget* b) { return b && b->visible() && b->worldBox().contains(t.pos); };
  if (std::ranges::none_of(through_, pressed)) return true;
  onTouchEnded(t);
  return false;
}

void TouchPopupLayer::onTouchEnded(const engine::TouchInfo&) {
  if (const Callback f = callback_) f(this);
}

void TouchPopupLayer::closePopup() {
  setVisible(false);
  removeFromParent();
}
