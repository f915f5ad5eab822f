#include "machines/doveGarden/theme.h"

#include <algorithm>

#include "engine/anim/action.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

namespace {

constexpr int kDove = 8192;
constexpr int kFlockMarker = 61441;  // in "freewheel"; then the number of cells, the main cell and the further ones
constexpr int kHighestBadge = 7;
constexpr float kFlockGap = 0.75f;
constexpr char kWildSheet[] = "/effect/RnjEffectWild", kWildLabel[] = "wild_text.png", kBadge[] = "wild_x%d.png";

PopupSpec winPopup() {
  return {.enter = fade(0.5f), .texts = {{"linebetMulText", "%s", Value::PerLine}}, .hold = 10, .musicAtClose = true};
}

MachineSpec record() {
  return {
      .scene = {.winCoins = true, .background = 153},
      .reel = {.kind = ReelKind::Bounce,
               .cache = {50},
               .bounce = {0.02909091f, 0.075974025f, 0.106753245f, 0.12636364f, 0.14064935f, 0.14896104f, 0.15324676f,
                          0.15571429f, 0.15584415f, 0.15532468f, 0.14896104f, 0.13376623f, 0.112337664f, 0.09168831f,
                          0.05181818f, 0.035714287f, 0.014805195f, 0.003116883f, 0},
               .fresh = true},
      .accel = {{.clip = timeline("/effect/accel/Accel.csb", true)}},
      .symbols = {.seconds = {{"*", 2}, {"dove", 0.6f}, {"fire", 1}}},
      .sound = {.spin = {.name = "reel_spin", .number = Number::Random, .last = 3},
                .spinTooAfter = 0,
                .spinInFree = false,
                .stop = {.name = "reel_stop", .number = Number::Fixed},
                .payLine = {.name = "payline", .forced = true},
                .musicOffOnBigWin = true},
      .music = {.main = "main_bgm", .free = "freespin", .onlyWhenSilent = true, .volume = 0.3f},
      .notice = {.alarm = {"freespin1"}, .hold = 5, .musicOff = true},
      .extra = {.texts = {{"countText", "+ %s", Value::Extra}}},
      .summary = {.hold = 5, .autoClose = 2},
      .bigWin = winPopup(),
      .jackpot = winPopup(),
      .payTable = {.y = -48},
      .text = {.amount = "$", .progressive = ""},
      .wins = {.jackpotPay = JackpotPay::SpinWin},
  };
}

// Null without such a frame.
engine::Sprite* addHidden(engine::Node& symbol, const std::string& picture, const char* name, int z = 0) {
  engine::SpriteFrame* frame = engine::frames().get(picture);
  if (!frame) return nullptr;
  engine::Sprite* sprite = engine::Sprite::create(frame);
  sprite->setName(name);
  sprite->setVisible(false);
  symbol.add(sprite, z);
  return sprite;
}

// Its middle lies `below` times its own height under the symbol's top.
void addLabel(engine::Node& symbol, float below, float delay, engine::ActionPtr cue = nullptr) {
  engine::Sprite* label = addHidden(symbol, kWildLabel, "wildLabel");
  if (!label) return;
  label->setPosition({symbol.size().w / 2, symbol.size().h - label->size().h * below});
  label->run(act::seq({act::delay(delay), act::show(), std::move(cue)}));
}

void addBadge(engine::Node& symbol, int combo, float delay) {
  constexpr float kInset = 1.35f;
  engine::Sprite* badge = combo > 1 ? addHidden(symbol, numbered(kBadge, combo), "wildBadge") : nullptr;
  if (!badge) return;
  badge->setPosition({symbol.size().w - badge->size().w / kInset, badge->size().h / kInset});
  badge->run(act::seq({act::delay(delay), act::show()}));
}

}  // namespace

RomeoJuliet::RomeoJuliet() : SlotMachine(record()) {}

bool RomeoJuliet::initTheme() {
  const std::string sheet = SlotModel::getInstance()->getSearchPath() + kWildSheet;
  if (!art.addSpriteFramesWithFile(sheet + ".plist", sheet + ".png") || !engine::frames().get(kWildLabel)) return false;
  for (int combo = 2; combo <= kHighestBadge; ++combo)
    if (!engine::frames().get(numbered(kBadge, combo))) return false;
  return true;
}

void RomeoJuliet::checkSymbol(SlotSpinData&, SpinPlan& plan) {
  const float acc = SlotModel::getInstance()->getReelAcc();
  const float perReel = static_cast<float>(static_cast<int>(acc * 17 + 2)) * 1.5f;
  for (int reel = 0; reel < static_cast<int>(getReels().size()); ++reel) {
    const int plain = static_cast<int>(static_cast<float>(reel) * perReel + 19);
    plan.roll(reel, plan.teased(reel) ? static_cast<int>(acc * 130 + static_cast<float>(plain)) : plain);
  }
}

// ---- doves ----

bool RomeoJuliet::isExistingDoveTransWild() {
  const NumberList list = spin().numbers("freewheel");
  const int cells = SlotModel::getInstance()->getReelCount() * SlotModel::getInstance()->getRowCount();
  const auto cellAt = [&](int index) {  // -1: not on the reels
    const long long cell = list.at(index, -1);
    return cell >= 0 && cell < cells ? static_cast<int>(cell) : -1;
  };
  doveTransInfos_.clear();
  for (int i = 0; i < list.size(); ++i) {
    const long long count = std::max(list.at(i + 1), 1LL);
    const int cell = cellAt(i + 2);
    if (list.at(i) != kFlockMarker || count > list.size() - i - 2 || cell < 0) continue;
    RomeoJulietDoveTransInfo flock{cell, spin().symbolAt(cell)};
    for (int n = 1; n < count; ++n)
      if (const int extra = cellAt(i + 2 + n); extra >= 0) flock.extraCells.push_back(extra);
    doveTransInfos_.push_back(std::move(flock));
  }
  std::ranges::stable_sort(doveTransInfos_, {}, &RomeoJulietDoveTransInfo::symbol);
  return !doveTransInfos_.empty();
}

// The spin does not wait for the doves. Labels and badges go when the reels next turn.
void RomeoJuliet::afterReels(SlotSpinData&, StepChain&) {
  if (isHideFreeSpinLast() || !isExistingDoveTransWild()) return;
  int lastDoveSymbol = -1, doveComboCount = 0;
  float delay = 0;
  for (const RomeoJulietDoveTransInfo& flock : doveTransInfos_) {
    doveComboCount = flock.symbol == lastDoveSymbol ? doveComboCount + 1 : 1;
    showFlock(flock, doveComboCount, delay);
    lastDoveSymbol = flock.symbol;
    delay += kFlockGap;
  }
}

void RomeoJuliet::showFlock(const RomeoJulietDoveTransInfo& flock, int combo, float delay) {
  if (engine::Node* symbol = symbolNode(flock.cell)) {
    const SoundRow cue = {.name = combo > 1 ? "wildchange_combo" : "wildchange_begin", .forced = true};
    addLabel(*symbol, 0.5f, delay, act::call([this, cue] { playSound(cue); }));
    releaseDove(*symbol, delay);
  }
  for (const int cell : flock.extraCells) {
    engine::Node* symbol = symbolNode(cell);
    if (!symbol) continue;
    addBadge(*symbol, combo, delay);
    addLabel(*symbol, 1, delay);
    releaseDove(*symbol, delay);
  }
}

void RomeoJuliet::releaseDove(engine::Node& symbol, float delay) {
  const std::string name = SlotModel::getInstance()->getSymbolName(kDove);
  engine::Animation* flight = engine::animations().get(name);
  engine::Sprite* dove = flight ? addHidden(symbol, name, "dove", 1) : nullptr;
  if (!dove) return;
  dove->setPosition({symbol.size().w / 2, symbol.size().h / 2});
  const auto away = act::together({act::moveBy(0.5f, {90, 150}), act::fadeOut(0.5f)});  // off what it has changed
  dove->run(act::seq({act::delay(delay), act::show(), act::animate(flight), away, act::remove()}));
}

// ---- sounds ----

void RomeoJuliet::onSpinStart(SlotSpinData& spin) {
  if (spin.isFreeSpin()) sound.playSpinButtonSound();
}

void RomeoJuliet::playScatterSound(int reel) {
  if (!spin().isFreeSpinMaster()) return;
  for (const int id : symbolsInPlay(spin(), reel))
    if (SlotModel::getInstance()->isScatterSymbol(id)) sound.playSound("scatter", 1);
}

WinSounds RomeoJuliet::getWinSounds() const {
  const SoundRow looping = {
      .name = "win", .number = Number::Sequence, .first = 0, .gap = getCoinAnimationDuration(), .loop = true};
  if (isBigWin()) return {.sound = {.name = "bigwin", .music = true}, .too = looping};
  if (spin().isFreeSpinMaster() || spin().isFreeSpin()) return {.sound = looping};
  return {.sound = {"win1"}, .end = {"win2"}};
}

// ---- music ----

void RomeoJuliet::setFreeSpinBackground(bool free) {
  SlotMachine::setFreeSpinBackground(free);
  if (!free) return;
  sound.stopBGMSound();
  sound.playBGMSound("freespin");
}

void RomeoJuliet::displayWinPopup() {
  if (spin().getFreeSpinLastDisplay() && !isBigWin()) {
    sound.stopBGMSound();
    sound.playFittingMusic();
  }
  SlotMachine::displayWinPopup();
}

// A big win that went into the vault has opened no popup.
void RomeoJuliet::beforeEnd(SlotSpinData&, StepChain&) {
  sound.keepMusicPlaying();
}
