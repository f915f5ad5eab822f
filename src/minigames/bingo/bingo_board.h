#pragma once

// A sheet of the bingo, with its sound.
#include "minigames/bingo/bingo_effects.h"
#include "ui/popups.h"
#include "ui/sheet.h"

class BingoBoard : public Sheet {
 public:
  static BingoBoard* create() { return engine::make<BingoBoard>(); }
  void present(const char* sound = "bingo_common_popup") {
    presentPopup(this);
    bingo::playEffectSound(sound);
  }
};
