#include "slot/core/reels/spin_plan.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kRestless[] = {40, 43, 44, 43, 40};  // symbols for reels that start one after the other

int plainLength(const LengthSpec& lengths, const SpinPlan::Reels& reels, bool freeSpin, int reel) {
  const std::vector<int>& list = freeSpin && !lengths.freeList.empty() ? lengths.freeList : lengths.list;
  if (!list.empty()) return list[std::min<size_t>(reel, list.size() - 1)];
  if (reels.type == 1) return reel < static_cast<int>(std::size(kRestless)) ? kRestless[reel] : 0;
  return reel * static_cast<int>(reels.acc * lengths.perAcc + lengths.plus) + lengths.start;
}

}  // namespace

void SpinPlan::reset(const LengthSpec& lengths, const Reels& reels, bool freeSpin, bool closing) {
  const size_t count = std::max(reels.count, 0);
  lengths_ = &lengths;
  reels_ = reels;
  closing_ = closing;
  effect = 0;
  firstIndex = 1;
  reelAccelFlags.assign(count, false);
  scatterAnimationReels.assign(count, false);
  symbolEffectSoundKinds.assign(count, 0);
  fixed_.assign(count, -1);
  plain_.assign(count, 0);
  reelSpinSizes.assign(count, 0);
  for (size_t reel = 0; reel < count; ++reel)
    plain_[reel] = plainLength(lengths, reels, freeSpin, static_cast<int>(reel));
  measure();
}

void SpinPlan::tease(int reel) {
  if (!has(reel)) return;
  reelAccelFlags[reel] = true;
  measure();
}

void SpinPlan::land(int reel, int soundKind) {
  if (!has(reel)) return;
  scatterAnimationReels[reel] = true;
  symbolEffectSoundKinds[reel] = soundKind;
}

void SpinPlan::hold(int reel) {
  roll(reel, 0);
}

void SpinPlan::roll(int reel, int symbols) {
  if (!has(reel)) return;
  fixed_[reel] = std::max(symbols, 0);
  measure();
}

bool SpinPlan::teased(int reel) const {
  return has(reel) && reelAccelFlags[reel];
}

bool SpinPlan::lands(int reel) const {
  return has(reel) && scatterAnimationReels[reel];
}

int SpinPlan::size(int reel) const {
  return has(reel) ? reelSpinSizes[reel] : 0;
}

void SpinPlan::measure() {
  for (int reel = 0; reel < static_cast<int>(reelSpinSizes.size()); ++reel)
    reelSpinSizes[reel] = calcReelSpinSize(reel);
}

int SpinPlan::calcReelSpinSize(int reel) const {
  if (closing_ && fixed_[reel] != 0)
    return lengths_->closing == LengthSpec::kOwn ? reels_.rows + 2 : lengths_->closing.get();
  return fixed_[reel] >= 0 ? fixed_[reel] : plain_[reel] + addition(reel);
}

// What the teased reels up to here add to this one.
int SpinPlan::addition(int reel) const {
  if (!reelAccelFlags[reel] && !lengths_->carry) return 0;
  const int perTease = lengths_->perTease != LengthSpec::kOwn ? lengths_->perTease.get() : reels_.type == 1 ? 30 : 65;
  const int lastTease = lengths_->lastTease != LengthSpec::kOwn ? lengths_->lastTease.get() : perTease;
  int index = firstIndex - 1, sum = index * perTease;
  for (int r = 0; r <= reel; ++r) {
    if (!reelAccelFlags[r]) continue;
    ++index;
    sum += r + 1 == reels_.count ? lastTease : perTease;
  }
  if (index < firstIndex) return 0;
  if (lengths_->byIndex.empty()) return sum;
  return lengths_->byIndex[std::min<size_t>(index, lengths_->byIndex.size()) - 1];
}
