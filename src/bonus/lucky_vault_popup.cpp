/*
 * Gives a popup its sounds as it opens: one for the opening itself, and a click for the buttons
 * found by walking its node tree from the root down.
 */
#include "bonus/lucky_vault_popup.h"

#include "base/sound_manager.h"

namespace {

void play(const char* file) {
  SoundManager::getInstance()->playEffectSound(file, false, 1);
}

void addClicks(engine::Node& node) {
  if (auto* button = dynamic_cast<engine::Button*>(&node)) {
    button->onTouch([](engine::Widget*, engine::Touch touch) {
      if (touch == engine::Touch::Ended) play("sounds/btn_click.mp3");
    });
  }
  for (const auto& child : node.children()) addClicks(*child);
}

}  // namespace

void LuckyVaultPopup::showPopup(engine::Node* parent, float unused) {
  PopupLayer::showPopup(parent, unused);
  // The walk happens once, here, so a button added to the tree later stays silent.
  addClicks(*root());
  play("sounds/popup_show.mp3");
}
