// Harvest Moon's record, its prize boxes and logos, and the pick of free spins.
#include "machines/harvestMoon/theme.h"

#include "base/sound_manager.h"
#include "engine/anim/action.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/popups/after_close.h"

namespace act = engine::act;

namespace {

constexpr int kCoinLine = PayData::Bonus, kMinCoins = 5, kMaxCoins = 9;
constexpr int kCopper = 1024, kSilver = 2048, kGold = 4096;
constexpr char kIdleLogo[] = "touchLogo", kSpinLogo[] = "defaultLogo";

MachineSpec record() {
  const Clip decoration = timeline("/layer/LayerNode.csb", true);
  return {
      .scene = {.winCoins = true},
      .reel = {.kind = ReelKind::Pooled, .cache = {50}},
      .length = {.perTease = 45, .lastTease = 45},
      .accel = {{.clip = timeline("/freespin/accel/reelAccel.csb", true)}},
      .symbols = {.moves = {{.ids = {kCopper}, .when = When::Landed, .clip = "BONUS_1_WAITING_ANI"},
                            {.ids = {kSilver}, .when = When::Landed, .clip = "BONUS_2_WAITING_ANI"},
                            {.ids = {kGold}, .when = When::Landed, .clip = "BONUS_3_WAITING_ANI"},
                            {.role = Role::Scatter, .when = When::Landed, .clip = "SCATTER_WAITING_ANI"},
                            {.when = When::Landed, .move = Move::None}}},
      .start = {.stopEffects = false},
      .notice = {.dim = false, .clip = timeline("/freespin/FreeSpinPick.csb", true), .hold = 60, .option = "1"},
      .summary = {.dim = false, .clip = decoration},
      .bigWin = {.enter = fade(0.5f),
                 .clip = decoration,
                 .faces = {{.when = 0, .nodes = {"popup_text_bw"}}, {.when = 1, .nodes = {"popup_text_gw"}}},
                 .hold = 60,
                 .faceBy = FaceBy::Theme},
      .jackpot = {.enter = fade(0.5f), .clip = decoration, .hold = 60, .autoClose = 0},
      .free = {.shown = {kSpinLogo, "fresspin_bg"}, .hidden = {kIdleLogo}},
  };
}

}  // namespace

RozUdiZevu::RozUdiZevu() : SlotMachine(record()) {}

bool RozUdiZevu::initTheme() {
  initSymbolWaitingAction();
  getSlotLayer()->setOnEnter([this] { onEnterCallback(); });
  coinBoxes_ = parts<engine::Node>(getSlotLayer(), "box_any%d", kMinCoins, kMaxCoins);
  art.setAnimationRate(0.25f);
  for (const Popup popup : {Popup::BigWin, Popup::Jackpot, Popup::Summary}) share.initFBShare(popupLayer(popup));
  return true;
}

void RozUdiZevu::initSymbolWaitingAction() {
  constexpr std::pair<const char*, const char*> kPictures[] = {
      {"rozUdiZevu/icon/icon_scatter_01.png", "SCATTER_WAITING_ANI"},
      {"rozUdiZevu/icon/icon_coin1_01.png", "BONUS_1_WAITING_ANI"},
      {"rozUdiZevu/icon/icon_coin2_01.png", "BONUS_2_WAITING_ANI"},
      {"rozUdiZevu/icon/icon_coin3_01.png", "BONUS_3_WAITING_ANI"}};
  for (const auto& [frame, name] : kPictures) art.addSymbolAnimation(engine::frames().get(frame), name);
}

void RozUdiZevu::onEnterCallback() {
  playClip(getSlotLayer(), timeline("/MainLayer.csb"));
}

// ---- the spin ----

void RozUdiZevu::startSpin() {
  stopBonusGame();
  if (!spin().isFreeSpin()) showLogo(true);
  SlotMachine::startSpin();
}

void RozUdiZevu::playSpinSound() {
  playSound({"reel_spin", Number::InTurn});
  for (const std::string& key : SoundManager::getInstance()->getPlayingEffect())
    if (key.starts_with("reel_spin")) sound.setEffectVolume(key, 0.7f);
}

void RozUdiZevu::finishSlotSpin() {
  // The spin that wins a series ends after the pick, whose logo stays.
  const bool seriesBegins = spin().isFreeSpinMaster() && !spin().getFreeSpinLastDisplay();
  if (!spin().isFreeSpin() && !seriesBegins) showLogo(false);
  SlotMachine::finishSlotSpin();
}

void RozUdiZevu::showLogo(bool spinning) {
  engine::setVisible(part(kSpinLogo), spinning);
  engine::setVisible(part(kIdleLogo), !spinning);
}

// ---- prize boxes ----

void RozUdiZevu::displayBonusGame(SlotSpinData& spin, StepChain&) {
  const PayData* pay = spin.getPayData(kCoinLine);
  const int coins = pay ? pay->getBucks() : 0;
  if (coins < kMinCoins || coins - kMinCoins >= static_cast<int>(coinBoxes_.size())) return;
  shakingBoxIndex_ = coins - kMinCoins;
  if (coinBoxPositions_.empty())
    for (const engine::Node* box : coinBoxes_) coinBoxPositions_.push_back(box->position());
  coinBoxes_[shakingBoxIndex_]->run(
      act::forever(act::seq({act::moveBy(0.25f, {20, 0}), act::moveBy(0.25f, {-20, 0})})));
}

void RozUdiZevu::stopBonusGame() {
  if (shakingBoxIndex_ < 0) return;
  coinBoxes_[shakingBoxIndex_]->stopActions();
  coinBoxes_[shakingBoxIndex_]->setPosition(coinBoxPositions_[shakingBoxIndex_]);
}

// ---- the pick and the popups ----

// The server has not told the number of spins yet, but the basket does. Without it nobody could tell that the first
// free spin adds some.
void RozUdiZevu::closeFreeSpinNotiLayer(std::string option) {
  if (!popups.shown(Popup::Notice)) return;
  if (const engine::Node* basket = popupLayer(Popup::Notice)->child("basket" + option)) {
    spin().setFreeSpin(basket->tag());
    setFreeSpinCount(basket->tag());
  }
  SlotMachine::closeFreeSpinNotiLayer(std::move(option));
}

void RozUdiZevu::displayFreeSpinDisplayLayer(Step step) {
  if (!step.valid()) return;
  engine::setVisible(part(SlotModel::getInstance()->getFreeSpinModel().getDisplayLayer()), true);
  setFreeSpinBackground(true);
  step.done();
}

void RozUdiZevu::popupEnters(Popup popup, const PopupSpec&, engine::Node& layer) {
  if (popup != Popup::Notice && popup != Popup::Extra) share.setFBShare(&layer);
}

int RozUdiZevu::getPopupFace(engine::Node*) const {
  return special.isGreatWin() ? 1 : 0;
}

void RozUdiZevu::afterCloseLayout(int kind) {
  shareClosedPopup(*this, kind);
  SlotMachine::afterCloseLayout(kind);
}
