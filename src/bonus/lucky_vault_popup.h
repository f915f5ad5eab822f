#pragma once

// What all popups of the lucky vaults share: they open with a sound, and each button in them clicks.
#include "ui/popup_layer.h"

class LuckyVaultPopup : public PopupLayer {
 public:
  void showPopup(engine::Node* parent, float unused = 0) override;
};
