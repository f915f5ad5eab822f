// Starlit Bazaar's reels: a lamp of its own on each, the tease in which they loop until let go, and their colours.
#include <algorithm>

#include "engine/core/random.h"
#include "machines/starlitBazaar/theme.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/reels/batch_reel.h"

namespace {

constexpr int kFirstScatter = 256, kWild = 32768;
constexpr int kMiddle = 2;
constexpr float kCrawl = 0.2f, kWaiting = 0.7f;  // symbols a frame

bool isGenericScatter(int id) {
  return id == 64 || id == 128;
}

}  // namespace

int ArabianNights::getScatterSymbol(int reel) {
  return reel < kReels ? kFirstScatter << reel : kDarkScatter;
}

ReelView* ArabianNights::createReelView(int reel, engine::Size size) {
  SlotModel& model = *SlotModel::getInstance();
  model.setSymbolBottomCacheCount(0);
  model.setSymbolName(getScatterSymbol(2), model.getSymbolName(getScatterSymbol(1)));  // they hold the same counts
  return SlotMachine::createReelView(reel, size);
}

// ---- symbols ----

int ArabianNights::getDrawSymbol(int id, int reel, int) const {
  return isGenericScatter(id) ? getScatterSymbol(reel) : id;
}

bool ArabianNights::isAnimationSymbol(int, int id) const {
  return SlotModel::getInstance()->isScatterSymbol(id);
}

engine::ActionPtr ArabianNights::getSymbolAction(int id, int reel, When when) {
  SlotModel& model = *SlotModel::getInstance();
  if (!model.isScatterSymbol(id)) return SlotMachine::getSymbolAction(id, reel, when);
  const std::string name = model.getSymbolName(getScatterSymbol(reel)) + (when == When::Landed ? "_wait" : "_free");
  engine::Animation* frames = engine::animations().get(name);
  return frames ? engine::act::forever(engine::act::animate(frames)) : nullptr;
}

void ArabianNights::darkenEdgeScatters(int reel) {
  for (const int row : {0, kRows - 1}) {
    if (!SlotModel::getInstance()->isScatterSymbol(spin().getSymbol(reel, row))) continue;
    spin().setSymbol(reel, row, kDarkScatter);
    getReelView(reel)->setSymbol(row, kDarkScatter);
  }
}

bool ArabianNights::getSlotSpinArray(const SlotSpinData& spin, int reel, int size, std::vector<int>& strip) const {
  if (teases_.at(reel).accelerator > 0) return getArabianNightsSlotSpinArray(spin, reel, strip);
  return SlotMachine::getSlotSpinArray(spin, reel, size, strip);
}

// The result, a stretch to loop through, and the beginning of that stretch once more.
bool ArabianNights::getArabianNightsSlotSpinArray(const SlotSpinData& spin, int reel, std::vector<int>& strip) const {
  const SlotModel& model = *SlotModel::getInstance();
  const bool free = spin.isFreeSpin() && !model.getFreeReelArray().empty();
  const std::vector<int>& source = (free ? model.getFreeReelArray() : model.getReelArray()).at(reel);
  strip = spin.getReelSymbols(reel);
  if (source.empty() || strip.empty()) return false;
  const int length = static_cast<int>(source.size());
  int start = engine::rng().range(0, length - 1);
  if (strip.back() != kWild && source[start] != kWild) start = std::max(1, (start + 1) % length);
  const int pool = kRows + spec.reel.cache.front();
  for (const int count : {pool * (teases_[reel].accelerator > 1 ? 5 : 2), 2 * kRows})
    for (int i = 0; i < count; ++i) strip.push_back(source[(start + i) % length]);
  return true;
}

// ---- the tease ----

// With a third lamp to come it runs nine times in ten, without one once in ten.
void ArabianNights::initScatterTease(const SlotSpinData& spin) {
  for (int reel = 0; reel < kReels; ++reel)
    teases_[reel].hasScatter = std::ranges::any_of(symbolsInPlay(spin, reel), isGenericScatter);
  const auto has = [this](int reel) { return teases_[reel].hasScatter; };
  if (!has(0) || !has(1)) return;
  if (has(3) && has(4)) {
    accelMode_ = kMiddleReel;
    teases_[kMiddle].accelerator = 3;
    return;
  }
  const bool stays = has(kMiddle) ? ++teaseCounterWithThird_ % 10 != 0 : ++teaseCounterWithoutThird_ % 10 == 0;
  if (!stays) return;
  accelMode_ = kReelByReel;
  teases_[2].accelerator = 2;
  teases_[3].accelerator = has(kMiddle) ? 2 : 1;
  teases_[4].accelerator = 1;
}

void ArabianNights::onSpinStart(SlotSpinData& spin) {
  for (int reel = 0; reel < kReels; ++reel) {
    batchReel(reel)->setReelAccelator(SlotModel::getInstance()->getReelAcc());
    batchReel(reel)->setEndless(teases_[reel].accelerator > 0);
  }
  if (!spin.getFreeSpinLastDisplay()) showSlotBackground();
}

// A reel that has been asked to stop ends its round, and lands after one more.
void ArabianNights::nextSpin() {
  for (int reel = 0; reel < kReels; ++reel) {
    Tease& tease = teases_[reel];
    const int entry = batchReel(reel)->passingEntry();
    const bool newRound = entry > std::exchange(tease.entry, entry);
    if (forceStopped() || (tease.stopRequested && newRound)) batchReel(reel)->setEndless(false);
  }
  SlotMachine::nextSpin();
}

void ArabianNights::forceEndSpin() {
  for (ReelView* reel : getReels()) reel->setReelAccelator(SlotModel::getInstance()->getReelAcc());
  SlotMachine::forceEndSpin();
}

void ArabianNights::displayReelStopAnimation(int reel, int) {
  darkenEdgeScatters(reel);
  engine::setVisible(part("reelBg/" + currentReelBg_ + numbered("/reel%d", reel)), false);
  if (forceStopped()) return stopAccelSound();
  if (reel == (accelMode_ == kMiddleReel ? kMiddle : kReels - 1)) stopAccelSound();
  if (accelMode_ == kMiddleReel && reel == kReels - 1) slowToStop(kMiddle);
  if (accelMode_ == kReelByReel && reel > 0 && reel < kReels - 1) teaseReelsAfter(reel);
}

void ArabianNights::teaseReelsAfter(int reel) {
  stopAccelSound();
  for (int later = reel + 1; later < kReels; ++later) {
    if (!teases_[reel].hasScatter)
      teases_[later].stopRequested = true;
    else if (later == reel + 1)
      slowToStop(later);
    else
      batchReel(later)->setReelAccelator(kWaiting);
  }
}

void ArabianNights::slowToStop(int reel) {
  if (batchReel(reel)->isComplete()) return;
  batchReel(reel)->setReelAccelator(kCrawl);
  teases_[reel].stopRequested = true;
  sound.playSound("reel_accel", accelMode_, true);
}

void ArabianNights::stopAccelSound() {
  if (accelMode_ != kNoTease) sound.stopSound(numbered("reel_accel%d", accelMode_));
}

void ArabianNights::playScatterSound(int reel) {
  const bool own = teases_.at(reel).hasScatter;
  const bool unbroken = std::all_of(teases_.begin(), teases_.begin() + reel + 1, std::mem_fn(&Tease::hasScatter));
  if (accelMode_ == kMiddleReel ? own : accelMode_ == kReelByReel ? unbroken : own && reel == 0)
    sound.playSound("scatter", reel + 1);
}

// ---- colours ----

// Free spins change them every ten spins; the fourth lasts eleven. Each reel is lit until it stops.
void ArabianNights::showSlotBackground() {
  std::string letter = "N";
  if (spin().isFreeSpin()) {
    if (bgCycle_ > 40) bgCycle_ = 0;
    letter = "BGRY"[std::min(bgCycle_++ / 10, 3)];
  }
  if (!part("reelBg/" + letter)) return;
  for (const char* layer : {"reelBg/", "reelFg/"}) {
    engine::setVisible(part(layer + currentReelBg_), false);
    engine::setVisible(part(layer + letter), true);
  }
  currentReelBg_ = letter;
  for (engine::Node* light : parts<engine::Node>(part("reelBg/" + letter), "reel%d", 0, kReels - 1))
    light->setVisible(true);
}
