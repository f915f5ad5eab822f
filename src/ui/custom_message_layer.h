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
    return create(networkError(), label1, label2);
  }
  static const char* networkError();  // or that the disk is full: the server refuses what it cannot save
  using PopupLayer::init;
  bool init(const std::string& text, const std::string& label1, const std::string& label2);  // false: no label
};
