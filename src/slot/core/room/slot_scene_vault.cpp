// The lucky vault at the room's right edge: shown when one has been won, or can be opened.
#include "base/game_setting.h"
#include "engine/anim/action.h"
#include "model/lucky_vault_data.h"
#include "slot/core/room/slot_scene.h"
#include "ui/popups.h"

namespace act = engine::act;

namespace {
constexpr const char* kVaults[] = {"btnWoodVault", "btnBronzeVault", "btnSilverVault", "btnGoldVault"};
constexpr const char* kArrows[] = {"btnArrowOpen", "btnArrowClose"};
constexpr const char* kSigns[] = {"imgWoodVault", "imgBronzeVault", "imgSilverVault", "imgGoldVault", "imgOpenItNow"};
constexpr float kIn = 1010, kOut = 1140;  // on the narrow screen it hides behind the edge
constexpr float kSlide = 0.5f, kBefore = 1, kStay = 3;

void enableAll(engine::Node* layer, bool on, bool bright) {
  const auto light = [=](const char* name) {
    auto* button = layer ? layer->child<engine::Widget>(name) : nullptr;
    if (!button) return;
    button->setEnabled(on);
    button->setBright(bright);
  };
  for (const char* name : kVaults) light(name);
  for (const char* name : kArrows) light(name);
}
}  // namespace

bool SlotScene::initLuckyVaultIconLayer() {
  vaultIcon_ = root_->child("luckyVaultIconLayer");
  if (!vaultIcon_) return false;
  for (const char* name : kVaults) {
    auto* button = vaultIcon_->child<engine::Button>(name);
    if (!button) return false;
    button->onClick([this](engine::Widget*) { onClickButtonLuckyVaultIcon(); });
  }
  for (const char* name : kArrows) {
    auto* arrow = vaultIcon_->child<engine::Button>(name);
    if (!arrow) return false;
    const bool open = name == kArrows[0];
    arrow->onClick([this, open](engine::Widget*) {
      vaultIcon_->setX(open ? kIn : kOut);
      engine::setVisible(vaultIcon_->child(kArrows[0]), !open);
      engine::setVisible(vaultIcon_->child(kArrows[1]), open);
    });
  }
  clearLuckyVaultIconLayer();
  onSlotSceneCheckTimer();
  return true;
}

void SlotScene::onSlotSceneCheckTimer() {
  const LuckyVaultData& vaults = *LuckyVaultData::getInstance();
  const int ready = vaults.isOpenItNow();
  if (ready > 0 && vaults.getVaultRemainTime(ready) == 0) setLuckyVaultIconLayer(vaults.getVaultKind(ready), 0);
}

void SlotScene::setLuckyVaultIconLayer(int kind, int mode) {
  const LuckyVaultData& vaults = *LuckyVaultData::getInstance();
  if (mode != 0 && (vaults.getOpenVaultIndex() >= 0 || vaults.getRemmainVaultIndex() >= 0)) {
    return clearLuckyVaultIconLayer();
  }
  if (kind < 1 || isLuckyVaultIconVisible()) return;
  clearLuckyVaultIconLayer();
  const std::string name = LuckyVaultData::getKindToString2(kind);
  engine::setVisible(vaultIcon_->child("btn" + name), true);
  engine::setVisible(vaultIcon_->child(mode == 1 ? "img" + name : "imgOpenItNow"), true);
  if (GameSetting::getInstance()->isScreenHd()) slideVaultIcon();
  vaultIcon_->setVisible(true);
}

void SlotScene::slideVaultIcon() {
  const float y = vaultIcon_->position().y;
  engine::setVisible(vaultIcon_->child(kArrows[0]), true);
  vaultIcon_->stopActions();
  vaultIcon_->setX(kOut);
  enableAll(vaultIcon_, false, true);
  vaultIcon_->run(
      act::seq({act::delay(kBefore), act::moveTo(kSlide, {kIn, y}), act::delay(kStay), act::moveTo(kSlide, {kOut, y}),
                act::call([this] { LuckyVaultButtonEnable(buttonState_ == SPIN_BUTTON_SPIN); })}));
}

void SlotScene::clearLuckyVaultIconLayer() {
  if (!vaultIcon_) return;
  vaultIcon_->setVisible(false);
  for (const char* name : kVaults) engine::setVisible(vaultIcon_->child(name), false);
  for (const char* name : kArrows) engine::setVisible(vaultIcon_->child(name), false);
  for (const char* name : kSigns) engine::setVisible(vaultIcon_->child(name), false);
}

bool SlotScene::isLuckyVaultIconVisible() const {
  return vaultIcon_ && vaultIcon_->visible();
}

void SlotScene::LuckyVaultButtonEnable(bool enable) {
  enableAll(vaultIcon_, enable, enable);
}

void SlotScene::onClickButtonLuckyVaultIcon() {
  const auto closed = [this](int) {
    if (!LuckyVaultData::getInstance()->getClaim()) return;
    clearLuckyVaultIconLayer();
    LuckyVaultData::getInstance()->setClaim(false);
  };
  if (openPopup("luckyVault", {}, closed)) stopAutoSpin();
}
