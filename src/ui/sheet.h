#pragma once

// A popup that is nothing but its scene file: whoever opens it binds the nodes.
#include <functional>

#include "ui/popup_layer.h"

class Sheet : public PopupLayer {
 public:
  static Sheet* create() { return engine::make<Sheet>(); }
  using PopupLayer::build;
  using PopupLayer::root;

  std::function<void()> closing() {
    return [this] { closePopup(false); };
  }
};
