#include "bonus/lucky_vault_main_layer.h"

#include "base/spine_wrapper.h"
#include "base/times.h"
#include "bonus/lucky_vault_help_layer.h"
#include "bonus/lucky_vault_info_layer.h"
#include "engine/anim/action.h"
#include "model/lucky_vault_data.h"
#include "ui/popups.h"

namespace act = engine::act;

namespace {

constexpr float kHint = 3;  // seconds

// What a slot looks like: the states of LuckyVaultData, and one more.
enum Look { Empty = 0, Unlocking, Unlocked, Waiting, Locked };  // Locked: waits while another vault is busy

constexpr unsigned in(Look look) {
  return 1u << look;
}
constexpr unsigned kFilled = in(Unlocking) | in(Unlocked) | in(Waiting) | in(Locked);

struct Part {
  const char* node;
  unsigned looks;  // that show it
};
constexpr Part kParts[] = {
    {"infoEmpty", in(Empty)},
    {"vaultNameBg", kFilled},
    {"vaultName", kFilled},
    {"vaultKind", kFilled},
    {"vaultRemainTimeBg", in(Unlocking)},
    {"btnAdsOpen", in(Unlocking)},
    {"btnOpenNow", 0},  // with a price in gems; only ads open a vault early
    {"btnOpen", in(Unlocked)},
    {"vaultTotalTimeBg", in(Waiting) | in(Locked)},
    {"infoTapToUnlock", in(Waiting)},
    {"infoLocked", in(Locked)},
};

LuckyVaultData& vaults() {
  return *LuckyVaultData::getInstance();
}

// One vault at a time is unlocked, and opened before the next.
bool busy() {
  return vaults().isRemainVault() || vaults().isOpenVault();
}

void move(engine::Node* on, const std::string& atlas, const char* skeleton) {
  const std::string folder = "motion/luckyVault/" + atlas + "/";
  SpineWrapper::create(folder + skeleton, folder + atlas + ".atlas", on, "animation", 0);
}

}  // namespace

bool LuckyVaultMainLayer::init() {
  engine::Node* shine = nullptr;
  const auto help = [this] { presentPopup(LuckyVaultHelpLayer::create(), {}, this); };
  if (!PopupLayer::init() ||
      !build("popup/bonus/luckyVault/main/LuckyVaultMainNode.csb", {{"spineBg", shine},
                                                                    {"btnClose", [this] { closePopup(false); }},
                                                                    {"btnLuckyVaultHelp", help},
                                                                    {"infoObtainVault", infoObtainVault_},
                                                                    {"vaultSlot1", slots_[0]},
                                                                    {"vaultSlot2", slots_[1]},
                                                                    {"vaultSlot3", slots_[2]}}))
    return false;
  move(shine, "open_popup", "171101_open_popup.skel");
  infoObtainVault_->setVisible(false);
  for (int i = 1; i <= 3; ++i) {
    if (!initLuckyVaultSlot(i)) return false;
  }
  refreshLuckyVaultBox();
  timers().every("lucky vaults", 1, [this](float) { refreshLuckyVaultBox(); });
  return prepare();
}

bool LuckyVaultMainLayer::initLuckyVaultSlot(int index) {
  engine::Node *tap = nullptr, *open = nullptr, *openNow = nullptr, *name = nullptr, *picture = nullptr,
               *left = nullptr, *whole = nullptr;
  if (!findNodes(slots_[static_cast<size_t>(index - 1)], "lucky vault",
                 {{"btnLuckyVault", [this, index] { onClickButtonLuckyVault(index); }},
                  {"btnAdsOpen", [this, index] { onClickButtonOpenNow(index); }},
                  {"btnOpenNow", [this, index] { onClickButtonOpenNow(index); }},
                  {"btnOpenNow/spineOpenNowBtn", openNow},
                  {"btnOpen", [this, index] { onClickButtonOpen(index); }},
                  {"btnOpen/spineOpenBtn", open},
                  {"infoTapToUnlock", tap},
                  {"vaultName", name},
                  {"vaultKind", picture},
                  {"vaultRemainTimeBg/vaultRemainTime", left},
                  {"vaultTotalTimeBg/vaultTotalTime", whole}}))
    return false;
  move(tap, "open_popup_tap", "171101_open_popup_tap.skel");
  move(openNow, "openpopup_openitnow", "171101_openpopup_openitnow.skel");
  move(open, "openpopup_open", "171101_openpopup_open.skel");
  return true;
}

void LuckyVaultMainLayer::refreshLuckyVaultBox() {
  for (int i = 1; i <= 3; ++i) setLuckyVaultSlot(i);
}

void LuckyVaultMainLayer::setLuckyVaultSlot(int index) {
  engine::Node* slot = slots_[static_cast<size_t>(index - 1)];
  const int state = vaults().getLuckyVaultBoxState(index), kind = vaults().getVaultKind(index);
  const Look look = state == Waiting && busy() ? Locked : static_cast<Look>(state);
  for (const Part& p : kParts) engine::setVisible(slot->child(p.node), (p.looks & in(look)) != 0);
  engine::setVisible(slot->child("infoNoVideo"), look == Unlocking && !hasVideo());
  if (look == Empty) return;
  if (look == Unlocking && !hasVideo()) engine::setVisible(slot->child("btnAdsOpen"), false);
  const std::string picture = "popup/bonus/luckyVault/common/" + LuckyVaultData::getKindToString(kind);
  if (auto* name = slot->child<engine::Sprite>("vaultName")) name->setPicture(picture + "Text.png");
  if (auto* vault = slot->child<engine::Sprite>("vaultKind")) vault->setPicture(picture + "Lock.png");
  engine::setText(slot->find("btnOpenNow/bmOpenNowGem"), gemPrice(index));
  engine::setText(slot->find("vaultRemainTimeBg/vaultRemainTime"), getTimeString(vaults().getVaultRemainTime(index)));
  engine::setText(slot->find("vaultTotalTimeBg/vaultTotalTime"), getTimeStringHM(vaults().getRemainTimeFix(kind)));
}

void LuckyVaultMainLayer::onClickButtonLuckyVault(int index) {
  const int state = vaults().getLuckyVaultBoxState(index);
  if (state == Unlocked) return onClickButtonOpen(index);  // nothing is left to decide
  if (state == Empty) {
    infoObtainVault_->setVisible(true);
    infoObtainVault_->stopActions();
    return infoObtainVault_->run(act::seq({act::delay(kHint), act::hide()}));
  }
  const auto mode = !busy()              ? LuckyVaultInfoLayer::StartIt
                    : state == Unlocking ? LuckyVaultInfoLayer::OpenIt
                                         : LuckyVaultInfoLayer::OtherBusy;
  presentPopup(
      LuckyVaultInfoLayer::create(mode, vaults().getVaultKind(index), index), [this](int) { refreshLuckyVaultBox(); },
      this);
}

void LuckyVaultMainLayer::onClickButtonOpenNow(int index) {
  if (vaults().getLuckyVaultBoxState(index) == Unlocking) watchAd(index);
}

void LuckyVaultMainLayer::onClickButtonOpen(int index) {
  if (vaults().getLuckyVaultBoxState(index) == Unlocked) claim(Open, index);
}

void LuckyVaultMainLayer::claimed(PopupLayer* opened) {
  refreshLuckyVaultBox();
  if (opened) presentPopup(opened, {}, this);
}
