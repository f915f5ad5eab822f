// The reels while they turn: which of them the eggs tease, their changes of speed, and how they stop.
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "machines/emberHoard/spin_strips.h"
#include "machines/emberHoard/theme.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/reels/batch_reel.h"

namespace {

constexpr int kEggsForTease = 3;
constexpr float kSlowSpeed = 0.05f;
const SoundRow kFastSound = {.name = "reel_accel", .loop = true, .forced = true};
const SoundRow kSlowSound = {.name = "bonus_reel_accel", .loop = true, .forced = true};

float normalSpeed() {
  return SlotModel::getInstance()->getReelAcc();
}

}  // namespace

void DragonsTreasure::checkSymbol(SlotSpinData& spin, SpinPlan&) {
  bonusReels_ = infinityReels_ = slowedReels_ = {};
  if (!spin.getFreeSpinLastDisplay()) planEggTease(spin);
  for (int reel = 0; reel < kReels; ++reel) {
    batchReel(reel)->setReelAccelator(normalSpeed());
    batchReel(reel)->setEndless(reel > 0 && infinityReels_[reel - 1]);
  }
}

void DragonsTreasure::planEggTease(const SlotSpinData& spin) {
  int eggs = 0;
  for (int reel = 0; reel < kReels; ++reel) {
    const int here = static_cast<int>(std::ranges::count(symbolsInPlay(spin, reel), kEgg));
    infinityReels_[reel] = eggs >= kEggsForTease;
    eggs += here;
    bonusReels_[reel] = here > 0 && (reel < 3 || (reel == 3 ? eggs >= kEggsForTease : bonusReels_.test(3)));
  }
  fakeTeaseEnabled_ = infinityReels_.any() && engine::rng().range(0, 4) != 0;
}

bool DragonsTreasure::getSlotSpinArray(const SlotSpinData& spin, int reel, int size, std::vector<int>& strip) const {
  const SlotModel& model = *SlotModel::getInstance();
  const SlotModel::Strips& strips =
      spin.getFreeIndex() >= 1 && !model.getFreeReelArray().empty() ? model.getFreeReelArray() : model.getReelArray();
  if (reel >= static_cast<int>(strips.size()) || strips[reel].empty()) return false;
  DragonsTreasureStrip built(strips[reel], spin.getReelSymbols(reel));
  if (!spin.getFreeSpinLastDisplay()) {
    const int inView = model.getRowCount() + model.getSymbolBottomCacheCount();
    if (batchReel(reel)->isEndless())
      built.createInfinitySlotArray(inView, fakeTeaseEnabled_);
    else if (infinityReels_[reel])
      built.createBounsSpinArray(size - (plan().teased(reel) ? kTeaseLength : 0), fakeTeaseEnabled_);
    else
      built.createNormalSlotSpinArray(size);
    built.appendRun(inView + 1);  // the reel writes what it shows now over these
  }
  strip = built.ids();
  return true;
}

void DragonsTreasure::nextSpin() {
  for (int reel = 0; reel < kReels && !forceStopped(); ++reel) followMarkers(reel);
  SlotMachine::nextSpin();
}

void DragonsTreasure::followMarkers(int reel) {
  const bool slow = !slowedReels_[reel];
  const int marker = slow ? DragonsTreasureStrip::kSlowDown : DragonsTreasureStrip::kSpeedUp;
  if (batchReel(reel)->getVisibleTopSymbol() != marker) return;
  slowedReels_[reel] = slow;
  batchReel(reel)->setReelAccelator(slow ? kSlowSpeed : normalSpeed());
  playSound(slow ? kSlowSound : kFastSound);
  sound.stop(slow ? kFastSound : kSlowSound);
}

void DragonsTreasure::forceEndSpin() {
  SlotMachine::forceEndSpin();
  for (ReelView* reel : getReels()) reel->setReelAccelator(normalSpeed());
}

// ---- stopping ----

void DragonsTreasure::playReelStopSound(int reel) {
  if (spin().getFreeSpinLastDisplay() || forceStopped()) return;
  if (plan().lands(reel))
    sound.playSound("scatter");
  else
    sound.playSound(bonusReels_[reel] ? "bonus" : "reel_stop", reel + 1);
}

bool DragonsTreasure::isAnimationSymbol(int reel, int id) const {
  if (forceStopped() || spin().getFreeSpinLastDisplay()) return false;
  return id == kEgg || (id == kScatter && plan().lands(reel));
}

void DragonsTreasure::displayReelStopAnimation(int reel, int) {
  if (spin().getFreeSpinLastDisplay()) return;
  highlightSymbols(reel);
  if (infinityReels_[reel]) showBonusAccelerator(reel, false);
  if (forceStopped()) return;
  const int next = reel + 1;
  engine::notef("next reel accel: %d, count: %d", next, kReels);
  if (next == kReels || !infinityReels_[next]) return;
  batchReel(next)->setEndless(false);
  if (!plan().teased(next))
    showBonusAccelerator(next, true);
  else if (infinityReels_[reel])  // the scatters' effect has begun, and its sound was stopped with this reel's
    playSound(kFastSound);
}

void DragonsTreasure::highlightSymbols(int reel) {
  for (int row = 1; row <= 3; ++row) {
    const int id = spin().getSymbol(reel, row);
    engine::Sprite* symbol = getReelView(reel)->getSymbolSprite(row);
    if (symbol && isAnimationSymbol(reel, id))
      symbol->setFrame(engine::frames().get(SlotModel::getInstance()->getSymbolName(id) + "1.png"));
  }
}

void DragonsTreasure::showBonusAccelerator(int reel, bool show) {
  engine::Node* light = part(numbered("bonusAccl%d", reel));
  if (show) {
    playClip(light, timeline("/reel/BonusAccelater/accel.csb", true));
    return playSound(kFastSound);
  }
  stopClip(light);
  engine::setVisible(light, false);
  sound.stop(kFastSound);
  sound.stop(kSlowSound);
}
