#pragma once

// A strip of the four kinds of vault and an arrow, all hidden until its owner shows them. No screen has one: the room
// draws its own icon.
#include "ui/popup_layer.h"

class LuckyVaultIconLayer : public PopupLayer {
 public:
  bool init() override;
};
