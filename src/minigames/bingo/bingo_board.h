#pragma once

// A bingo popup that is nothing but its scene file: whoever opens it binds the nodes.
#include "minigames/bingo/bingo_effects.h"
#include "ui/popup_layer.h"
#include "ui/popups.h"

class BingoBoard : public PopupLayer {
 public:
  static BingoBoard* create() { return engine::make<BingoBoard>(); }
  using PopupLayer::build;
  using PopupLayer::root;

  std::function<void()> closing() {
    return [this] { closePopup(false); };
  }
  void present(const char* sound = "bingo_common_popup") {
    presentPopup(this);
    bingo::playEffectSound(sound);
  }
};
