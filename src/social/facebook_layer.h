#pragma once

// Tells a guest what Facebook is good for, and offers to connect.
#include "ui/popup_layer.h"

class FacebookLayer : public PopupLayer {
 public:
  static FacebookLayer* create() { return engine::make<FacebookLayer>(); }
  bool init() override;
};
