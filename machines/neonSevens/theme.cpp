#include "machines/neonSevens/theme.h"

#include "machines/neonSevens/reel.h"
#include "machines/neonSevens/symbols.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_spin_data.h"

using namespace neon_sevens;

namespace {

constexpr int kReels = 3, kLastReel = 2;
constexpr int kScatterSound = 1, kStopSound = 2, kWildSound = 3;
constexpr float kSpeed = 0.1375f, kFreeSpeed = 0.1475f;

// Of the middle row of the first two reels. The lesser sevens count only in free spins.
bool promising(int first, int second, bool free) {
  const auto good = [free](int seven) { return free || seven >= kGoodSeven; };
  if (first <= 0 || second <= 0) return false;
  if (!(first & kSevens ? good(first) : first & kHigh)) return false;
  if (second == first) return true;
  if (second == kBlank || second & kBars) return false;
  if (first & kSevens && second & kSevens) return second >= kGoodSeven;
  return (first | second) & kHigh && (!(second & kSevens) || good(second));
}

int stopSoundOf(const SlotSpinData& spin, int reel) {
  if (reel == kLastReel && spin.getPayCount() == 0) return kStopSound;
  if (reel == kLastReel && spin.isFreeSpinMaster()) return kScatterSound;
  const int id = spin.getSymbol(reel, kMiddleRow);
  return id > 0 && id & (kDouble | kTriple) ? kWildSound : kStopSound;
}

}  // namespace

Vazeded7::Vazeded7()
    : SpineSlotMachine({.scene = {.winCoins = true, .background = 153},
                        .reel = {.halfSteps = true, .blank = kBlank},
                        .length = {.list = {13, 21, 29}, .freeList = {19, 24, 29}, .perTease = 40, .closing = 0},
                        .symbols = {.dark = SymbolSpec::AllPays},
                        .sound = {.button = {.name = "spin_button", .forced = true}},
                        .pays = {.every = 2.0f, .firstAll = 2.0f},
                        .notice = {.closable = 1.0f, .reveal = 0.5f},
                        .summary = {.closable = 1.0f, .reveal = 0.5f},
                        .bigWin = {.closable = 1.0f, .reveal = 0.5f},
                        .finish = {.automatic = 0.3f, .hurried = 0.3f, .manual = 0.3f}}) {
  complete.reveal = 0.5f;
  complete.closable = 2.0f;
  eachPayLineInterval = 2;
}

bool Vazeded7::initTheme() {
  setBackgroundAnimation("normal");
  return true;
}

// ---- reels ----

ReelView* Vazeded7::createReelView(int reel, engine::Size size) {
  return engine::make<Vazeded7ReelView>(*this, reel, size, ringOptions);
}

void Vazeded7::checkSymbol(SlotSpinData& spin, SpinPlan& plan) {
  for (ReelView* reel : getReels()) reel->setReelAccelator(spin.isFreeSpin() ? kFreeSpeed : kSpeed);
  mysterySymbol_ = 0;
  plan.symbolEffectSoundKinds.clear();
  for (int reel = 0; reel < kReels; ++reel) plan.symbolEffectSoundKinds.push_back(stopSoundOf(spin, reel));
  const int named = static_cast<int>(spin.numbers("extras").at(0));
  if (spin.getFreeSpinLastDisplay()) {  // standing reels show the result as it is
    for (const int cell : spin.cellsWith(kMystery)) spin.setSymbolAt(cell, named);
    return;
  }
  mysterySymbol_ = named;
  if (promising(spin.getSymbol(0, kMiddleRow), spin.getSymbol(1, kMiddleRow), spin.isFreeSpin())) plan.tease(kLastReel);
}

int Vazeded7::getDrawSymbol(int id, int, int) const {
  return id == kMystery ? mysterySymbol_ : id;
}

bool Vazeded7::isAnimationSymbol(int reel, int row, int id) const {
  return row != 0 && row != 4 && SpineSlotMachine::isAnimationSymbol(reel, row, id);
}

// ---- series and popups ----

void Vazeded7::setBackgroundAnimation(const std::string& skin) {
  playClip(part("bgSpine"), {.kind = Clip::Skeleton, .name = "bg_ani", .first = "loop", .skin = skin, .loop = true});
}

void Vazeded7::setFreeSpinBackground(bool free) {
  SpineSlotMachine::setFreeSpinBackground(free);
  setBackgroundAnimation(free ? "free" : "normal");
}

// The room goes dark a second before more spins are announced.
void Vazeded7::displayExtraFreeSpinLayer() {
  if (!popupLayer(Popup::Extra)) return SpineSlotMachine::displayExtraFreeSpinLayer();
  clearPaySound();
  popups.showPopupBackground(true);
  later(getSlotLayer(), 1.0f, [this, now = step()] {
    if (now.valid()) SpineSlotMachine::displayExtraFreeSpinLayer();
  });
}

void Vazeded7::afterCloseLayout(int kind) {
  if (kind == Closed::LuckyWin) playSlotBGMSound();
  SpineSlotMachine::afterCloseLayout(kind);
}
