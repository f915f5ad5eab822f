// The record, what is loaded, and the sounds round the popups.
#include "machines/emberHoard/theme.h"

#include <climits>

#include "machines/emberHoard/spin_strips.h"
#include "slot/core/features/swell.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace {

constexpr const char* kTimelines[] = {"led/Green.csb",
                                      "led/Red.csb",
                                      "led/Violet.csb",
                                      "led/Yellow.csb",
                                      "popup/BigWinLayer.csb",
                                      "popup/CongLayer.csb",
                                      "popup/ExtraFreeLayer.csb",
                                      "popup/FreeSpinNotiLayer.csb",
                                      "popup/JackpotLayer.csb",
                                      "winner/Winner06.csb",
                                      "winner/Winner07.csb",
                                      "winner/Winner08.csb",
                                      "winner/Winner09.csb",
                                      "winner/Winner10.csb",
                                      "reel/BonusAccelater/accel.csb",
                                      "reel/ScatterAccelater/accel.csb",
                                      "reel/fire/Fire.csb",
                                      "reel/fire/Breath.csb"};

// The strips say themselves which entries are blurred.
BlurSpec blurredSymbols() {
  BlurSpec blur = {.sheet = "/icon/blur/icon", .from = INT_MAX};
  for (const std::string name : {"Low1", "Low2", "Low3", "High1", "High2", "Wild", "Scatter", "Bonus"})
    blur.frames.push_back("dragonsTreasure/icon/blur/" + name + ".png");
  return blur;
}

Clip popupClip(const std::string& name) {
  return faster(timeline("/popup/" + name + "Layer.csb"), 2);
}

PopupSpec winPopup(const std::string& name, const char* sound, std::vector<PopupText> texts = {}) {
  return {.sound = {.name = sound, .forced = true},
          .enter = fade(0),
          .clip = popupClip(name),
          .texts = std::move(texts),
          .hold = 10};
}

PopupSpec summaryPopup() {
  PopupSpec popup = winPopup("Cong", "cong_popup");
  popup.musicOff = true;
  return popup;
}

MachineSpec record(int teaseLength) {
  return {.scene = {.winCoins = true, .required = {"fire"}},
          .reel = {.kind = ReelKind::PooledLow,
                   .cache = {50, 50, 162},
                   .bounce = {0.095087722f, 0.095087722f, 0.03508772f, 0.03508772f, -0.073859647f, -0.073859647f,
                              -0.033859648f, -0.013859649f, 0.02631579f, 0.02631579f, -0.02508772f, -0.075087719f,
                              -0.02508772f, 0},
                   .parts = 4,
                   .blur = blurredSymbols(),
                   .blank = DragonsTreasureStrip::kBlank,
                   .breakSymbol = DragonsTreasureStrip::kBreak,
                   .edgeRows = 1},
          .length = {.perTease = teaseLength},
          .tease = {{.reels = {0, 2, 4}}},
          .accel = {{.node = "scatterAccel%d",
                     .clip = timeline("/reel/ScatterAccelater/accel.csb", true),
                     .sound = {.name = "reel_accel", .loop = true, .forced = true},
                     .hurried = false}},
          .symbols = {.moves = {{.when = When::Landed, .move = Move::None}}},
          .sound = {.button = {.name = "spin_button", .number = Number::Random, .last = 2, .forced = true},
                    .spin = {.name = "reel_spin", .number = Number::Random, .last = 2, .loop = true},
                    .spinTooAfter = 0,
                    .spinInFree = false,
                    .win = {.name = "win", .loop = true},
                    .winEnd = {"win_end"},
                    .musicOffOnBigWin = true},
          .music = {.free = "freespin_bgm"},
          .start = {.stopEffects = false},
          .pays = {.first = 1},
          .notice = {.wait = 2, .enter = fade(0), .clip = popupClip("FreeSpinNoti"), .hold = 20},
          .extra = {.enter = fade(0), .clip = popupClip("ExtraFree"), .hold = 3, .clipAfter = 2},
          .summary = summaryPopup(),
          .bigWin = winPopup("BigWin", "bigwin_popup"),
          .jackpot = winPopup("Jackpot", "jackpot", {{"lineBetText", "%s", Value::PerLine}}),
          .text = {.progressive = ""},
          .wins = {.prize = "%d EGGS", .topPrize = 10}};
}

}  // namespace

DragonsTreasure::DragonsTreasure() : SlotMachine(record(kTeaseLength)) {}

bool DragonsTreasure::initTheme() {
  const std::string highlights = SlotModel::getInstance()->getSearchPath() + "/icon/highlight";
  art.setAnimationRate(0.25f);
  return std::ranges::all_of(kTimelines, [this](const char* file) { return art.addActionTimelineCache(file); }) &&
         art.addSpriteFramesWithFile(highlights + ".plist", highlights + ".png") && getReels().size() == kReels &&
         initPayReels();
}

// The loop of a big win is not among them: it goes on under the popup.
WinSounds DragonsTreasure::getWinSounds() const {
  return {.sound = spec.sound.win, .end = spec.sound.winEnd};
}

void DragonsTreasure::closeFreeSpinNotiLayer(std::string option) {
  if (popups.shown(Popup::Notice)) sound.playBGMSound(spec.music.free);
  SlotMachine::closeFreeSpinNotiLayer(std::move(option));
}

void DragonsTreasure::dressPopup(Popup popup, PopupSpec&, engine::Node*&) {
  if (popup != Popup::Notice && popup != Popup::Extra) forgetForceStop();
}

// The chest grows out of nothing, and the sum flies in over it: the line bets come after both.
void DragonsTreasure::popupEnters(Popup popup, const PopupSpec&, engine::Node& layer) {
  if (popup != Popup::Jackpot) return;
  for (const char* name : {"lineBetText", "lineBetWords"}) swellInNotice(layer.child(name), 0.45f);
}

void DragonsTreasure::afterCloseLayout(int kind) {
  SlotMachine::afterCloseLayout(kind);
  if (kind == Closed::Summary) return;
  sound.stopSound("bigwin");
  if (spin().isFreeSpin() && !spin().getFreeSpinLastDisplay()) sound.playBGMSound(spec.music.free);
}

void DragonsTreasure::finishSlotSpin() {
  sound.stopAllEffect();
  SlotMachine::finishSlotSpin();
}
