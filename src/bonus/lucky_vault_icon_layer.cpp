#include "bonus/lucky_vault_icon_layer.h"

// Without the base's `init`: a strip leaves the touches beside its buttons to the screen.
bool LuckyVaultIconLayer::init() {
  if (!engine::Layer::init() || !build("slotMachine/luckyVault/luckyVaultIcon.csb")) return false;
  for (const char* name : {"btnWoodVault", "btnBronzeVault", "btnSilverVault", "btnGoldVault", "btnArrow"}) {
    auto* button = root()->child<engine::Button>(name);
    if (!button) return false;
    button->setVisible(false);
  }
  return true;
}
