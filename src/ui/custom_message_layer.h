#pragma once

// A message box with one or two buttons of the caller's own wording; the result is the pressed one, 0 or 1.
#include "ui/popup_layer.h"

class CustomMessageLayer : public PopupLayer {
 public:
  static CustomMessageLayer* create(const std::string& text, const std::string& label1,
                                    const std::string& label2 = {}) {
    return engine::make<CustomMessageLayer>(text, label1, label2);
  }
  static CustomMessageLayer* createNetworkError(const std::string& label1, const std::string& label2 = {}) {
    return create("Network error.\nPlease check your network connection.", label1, label2);
  }
  using PopupLayer::init;
  bool init(const std::string& text, const std::string& label1, const std::string& label2);  // false: no label
};
