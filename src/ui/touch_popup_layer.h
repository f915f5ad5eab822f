#pragma once

// An unseen sheet behind an open menu: takes every touch and reports when one is lifted. A touch on a button that it
// lets through is reported at once.
#include <functional>
#include <vector>

#include "engine/widgets/widgets.h"

class TouchPopupLayer : public engine::Layer {
 public:
  using Callback = std::function<void(TouchPopupLayer*)>;

  static TouchPopupLayer* create() { return engine::make<TouchPopupLayer>(); }
  bool init() override;
  void setCloseCallback(Callback f) { callback_ = std::move(f); }
  void letThrough(std::vector<engine::Widget*> buttons) { through_ = std::move(buttons); }  // null is accepted
  void closePopup();

  virtual bool onTouchBegan(const engine::TouchInfo& t);
  virtual void onTouchEnded(const engine::TouchInfo&);

 private:
  Callback callback_;
  std::vector<engine::Widget*> through_;
};
