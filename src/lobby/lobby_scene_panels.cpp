// The daily wheel and the three lucky vaults, both refreshed each second.
#include "base/game_setting.h"
#include "base/spine_wrapper.h"
#include "base/times.h"
#include "engine/anim/action.h"
#include "lobby/lobby_scene.h"
#include "model/ads_zones.h"
#include "model/analytics_events.h"
#include "model/daily_info.h"
#include "model/game_user.h"
#include "model/lucky_vault_data.h"
#include "ui/node_list.h"
#include "ui/popups.h"

namespace act = engine::act;

namespace {

constexpr char kWheelFolder[] = "motion/dailySpinWheel/", kVaultFolder[] = "motion/luckyVault/lobby_vault_ui/";
constexpr char kResetAd[] = "dailyspin_reset";
constexpr int64_t kWholeDay = 86'400;                            // the text has no days, and would read 00:00:00
constexpr float kTurn = 5;                                       // seconds
constexpr float kReadyY = -273, kReadyTallY = -312, kSink = 30;  // of the wheel; it stands lower while the player waits

std::string wheelFile(const char* name) {
  return std::string(kWheelFolder) + name;
}

// One state of a vault, as LuckyVaultData counts them.
enum VaultState { Empty = 0, Unlocking, Unlocked, Waiting };
constexpr const char* kVaultAnimations[] = {"empty", "normal", "open", "normal"};
constexpr const char* kVaultSkins[] = {"", "wood", "bronze", "silver", "gold"};

struct Overlay {  // sums up what can be done next
  const char* node;
  const char* animation;
  VaultState when;
};
constexpr Overlay kOverlays[] = {
    {"luckyVaultEmpty", "01_empty", Empty},
    {"luckyVaultOpen", "03_opennow", Unlocked},
    {"luckyVaultUnLock", "04_taptounlock", Waiting},
};

}  // namespace

// ---- The wheel

bool LobbyScene::createDailySpinAndAdLayer() {
  engine::Node *wheel = nullptr, *spinNow = nullptr;
  const auto spin = [this] { onTouchDailySpin(); };
  if (!findNodes(slotLobbyLayer_, "lobby",
                 {{"dailySpinCooltimeBg", dailySpinCooltimeBg_},
                  {"btnDailySpin", wheel},
                  {"btnDailySpin", spin},
                  {"btnDailySpinNow", btnDailySpinNow_},
                  {"btnDailySpinNow", spin},
                  {"btnDailySpinNow/spine", spinNow},
                  {"dailySpinCooltimeText", dailySpinCooltimeText_},
                  {"spineWheel", spineWheel_},
                  {"DailySpinResetAdsBtn", dailySpinResetAdsBtn_, NodeSlot::Optional},
                  {"DailySpinResetAdsBtn", [this] { onTouchDailySpinResetAds(); }, NodeSlot::Optional}})) {
    return false;
  }
  wheel->run(act::forever(act::rotateBy(kTurn, 360)));
  btnDailySpinNow_->setVisible(false);
  if (dailySpinResetAdsBtn_) dailySpinResetAdsBtn_->setScale(0.8f);
  engine::setVisible(dailySpinResetAdsBtn_, false);
  SpineWrapper::create(wheelFile("Lobby_btn_spin_now.skel"), wheelFile("dailySpinWheel.atlas"), spinNow,
                       "activity_btn_spin_now", 0);
  dailySpinCooltimeText_->setVisible(false);
  checkDailySpinTimer();
  return true;
}

void LobbyScene::checkDailySpinTimer() {
  const int64_t left = GameUser::getInstance()->remainDailySpinTime(0);
  const bool ready = left == 0;
  engine::setVisible(dailySpinResetAdsBtn_, !ready && left <= AdsZones::getResetTime(kResetAd));
  if (!ready) engine::setText(dailySpinCooltimeText_, DailyInfo::getLeftTimer(left == kWholeDay ? left - 1 : left));
  if ((ready ? btnDailySpinNow_ : dailySpinCooltimeText_)->visible()) return;

  btnDailySpinNow_->setVisible(ready);
  dailySpinCooltimeText_->setVisible(!ready);
  dailySpinCooltimeBg_->setVisible(true);
  spineWheel_->setVisible(true);
  spineWheel_->removeAllChildren();
  const std::string skeleton = wheelFile("Lobby_spin_wheel.skel"), atlas = wheelFile("dailySpinWheel.atlas");
  const float top = GameSetting::getInstance()->isScreenHd() ? kReadyTallY : kReadyY;
  spineWheel_->setY(ready ? top : top - kSink);
  if (ready) {
    SpineWrapper::create(skeleton, atlas, spineWheel_, "activity_wheel_start", "activity_wheel_loop");
  } else {
    SpineWrapper::create(skeleton, atlas, spineWheel_, "default_wheel_loop", 0);
  }
}

void LobbyScene::onTouchDailySpin() {
  playButtonSound(kClick);
  showDailySpinPopup("");
}

void LobbyScene::onTouchDailySpinResetAds() {
  playButtonSound(kClick);
  showAds(kResetAd);
}

void LobbyScene::showDailySpinPopup(const std::string& popupName) {
  if (popupName.empty()) return void(openPopup("dailySpin"));  // the player's own wish
  PopupLayer* wheel = createPopup("dailySpin");
  if (wheel) wheel->setPopuName(popupName);
  presentPopup(wheel);
}

// ---- The vaults

bool LobbyScene::initLuckyVaultLayer() {
  engine::Node* shine = nullptr;
  engine::Widget* button = nullptr;
  if (!findNodes(slotLobbyLayer_, "lobby",
                 {{"LuckyVaultNode", luckyVaultNode_},
                  {"LuckyVaultNode/spineBg", shine, NodeSlot::Optional},
                  {"LuckyVaultNode/btnLuckyVaultOpen", button},
                  {"LuckyVaultNode/spineSlot1", luckyVaultSlots_[0]},
                  {"LuckyVaultNode/spineSlot2", luckyVaultSlots_[1]},
                  {"LuckyVaultNode/spineSlot3", luckyVaultSlots_[2]}})) {
    return false;
  }
  const bool tall = GameSetting::getInstance()->isScreenHd();
  const std::string screen = tall ? "pad" : "phone", folder = kVaultFolder;
  const std::string atlas = folder + "lobby_vault_ui_" + screen + ".atlas";
  const auto skeleton = [&](const std::string& name) {
    return folder + "171102_lobby_vault_ui_" + screen + "_" + name + ".skel";
  };
  luckyVaultNode_->setVisible(false);
  if (shine) SpineWrapper::create(skeleton("00_bg"), atlas, shine, tall ? "animation" : "animations", 0);
  for (const Overlay& o : kOverlays) {
    engine::Node* holder = luckyVaultNode_->child(o.node);
    if (!holder) return false;
    SpineWrapper::create(skeleton(o.animation), atlas, holder, "animations", 0);
  }
  for (int n = 0; n < int(luckyVaultSlots_.size()); ++n) {
    engine::Node* slot = luckyVaultSlots_[static_cast<size_t>(n)];
    if (SpineWrapper* vault = SpineWrapper::create(folder + "171102_lobby_vault_ui_vault.skel",
                                                   folder + "lobby_vault_ui_phone.atlas", slot, "empty", 0)) {
      vault->setName("spine");
    }
    LuckyVaultData::getInstance()->setVaultAnimationName(n + 1, "");
  }
  button->setZ(99);
  button->onClick([](engine::Widget*) {
    if (openPopup("luckyVault")) FBEvent::logEvent("m_Touch_lobby_vault");
  });
  updateLuckyVault();
  return true;
}

void LobbyScene::updateLuckyVault() {
  LuckyVaultData* vaults = LuckyVaultData::getInstance();
  const int state = vaults->getLuckyVaultState();
  float place = luckyVaultSlots_[0]->position().x;  // of the first vault that the overlay speaks of
  for (int n = int(luckyVaultSlots_.size()); n >= 1; --n) {
    engine::Node* slot = luckyVaultSlots_[static_cast<size_t>(n - 1)];
    const stLuckyVaultBox* box = vaults->getLuckyVaultBox(n);
    auto* vault = slot->child<SpineWrapper>("spine");
    if (!box || !vault) continue;
    const int own = vaults->getLuckyVaultBoxState(n);
    if (own == state) place = slot->position().x;
    vault->setSkin(box->kind > 0 && box->kind < int(std::size(kVaultSkins)) ? kVaultSkins[box->kind] : "");
    if (const std::string animation = kVaultAnimations[own]; animation != box->animationName) {
      vaults->setVaultAnimationName(n, animation);
      vault->setAnimation(animation, true);
    }
    engine::setVisible(slot->child("remainTimeBg"), own == Unlocking);
    if (own == Unlocking) {
      engine::setText(slot->find("remainTimeBg/bmRemainTime"), getTimeString(vaults->getVaultRemainTime(n)));
    }
  }
  for (const Overlay& o : kOverlays) {
    engine::Node* overlay = luckyVaultNode_->child(o.node);
    overlay->setVisible(o.when == state);
    if (state != Empty) overlay->setX(place);
  }
  luckyVaultNode_->setVisible(true);
}
