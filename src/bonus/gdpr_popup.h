#pragma once

// Asks for the player's consent to terms and privacy rules before the first screen; it closes by the answer alone.
#include "ui/popup_layer.h"

class GDPRPopup : public PopupLayer {
 public:
  static GDPRPopup* create() { return engine::make<GDPRPopup>(); }
  bool init() override;
};
