#pragma once

// Asks whether the player leaves although free games are still owed. Result 1: yes, give them up.
#include "ui/popup_layer.h"

class GiveUpFreespinLayer : public PopupLayer {
 public:
  static GiveUpFreespinLayer* create();
  bool init() override;
};
