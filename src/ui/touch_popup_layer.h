#pragma once

// An unseen sheet behind an open menu: takes every touch and reports when one is lifted.
#include <functional>

#include "engine/nodes/node.h"

class TouchPopupLayer : public engine::Layer {
 public:
  using Callback = std::function<void(TouchPopupLayer*)>;

  static TouchPopupLayer* create() { return engine::make<TouchPopupLayer>(); }
  bool init() override;
  void setCloseCallback(Callback f) { callback_ = std::move(f); }
  void closePopup();

  virtual bool onTouchBegan(const engine::TouchInfo&) { return true; }
  virtual void onTouchEnded(const engine::TouchInfo&);

 private:
  Callback callback_;
};
