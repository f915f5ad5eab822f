// What the reels do: which are held or teased, how far they roll, the nudge, and the raise before free spins.
#include <algorithm>

#include "machines/desertWells/theme.h"
#include "slot/core/reels/batch_reel.h"

namespace {

constexpr int kLengths[] = {23, 33, 44, 55, 66};  // symbols, of the reels that turn
constexpr int kTenths[][5] = {
    {10, 10, 10, 10, 10}, {10, 10, 16, 15, 14}, {10, 10, 16, 19, 18}};  // by scatters in a row
constexpr int kNudge = 2;                                               // symbols

}  // namespace

// ---- the plan ----

void WildRespin::checkSymbol(SlotSpinData& spin, SpinPlan& plan) {
  fixReels_ = nudgeReels_ = {};
  if (spin.getFreeSpinLastDisplay()) return;
  markRespin(respinMode_);
  if (respinMode_)
    holdWildReels(spin);
  else
    showWildMultiplierLayer(false);
  prevSymbols_ = spin.getSymbols();
  planLengths(plan);
  for (int reel = 0; reel < kReels; ++reel) nudgeReels_[reel] = spin.wilds(reel) == kRows && !fixReels_[reel];
}

void WildRespin::holdWildReels(SlotSpinData& spin) {
  for (const int reel : kMiddleReels) {
    fixReels_[reel] =
        spin.wilds(reel) > 0 && reel < std::ssize(prevSymbols_) && std::ranges::count(prevSymbols_[reel], kWild) > 0;
    if (fixReels_[reel]) spin.getSymbolsToRef()[reel] = prevSymbols_[reel];
  }
}

void WildRespin::planLengths(SpinPlan& plan) const {
  const int acceleratorType = plan.lands(1) + plan.lands(2);
  for (int reel = 0, turning = 0; reel < kReels; ++reel)
    if (fixReels_[reel])
      plan.hold(reel);
    else
      plan.roll(reel, kLengths[turning++] * kTenths[acceleratorType][reel] / 10);
}

// A reel that will be nudged stops with only its first wild in the window.
bool WildRespin::getSlotSpinArray(const SlotSpinData& spin, int reel, int size, std::vector<int>& strip) const {
  if (!SlotMachine::getSlotSpinArray(spin, reel, size, strip)) return false;
  if (reel < kReels && nudgeReels_[reel]) std::rotate(strip.begin(), strip.end() - kNudge, strip.end());
  return true;
}

// ---- landing ----

bool WildRespin::isAnimationSymbol(int reel, int id) const {
  return id == kWild ? reel < kReels && !fixReels_[reel] : SlotMachine::isAnimationSymbol(reel, id);
}

engine::ActionPtr WildRespin::getSymbolAction(int id, int reel, When when) {
  if (id == kScatter && when == When::Paid && !spin().getFreeSpinLastDisplay()) panels_.displayaScatter(true);
  return SlotMachine::getSymbolAction(id, reel, when);
}

void WildRespin::displayReelStopAnimation(int reel, int) {
  if (spin().getFreeSpinLastDisplay() || part("freeSpinDisplay")->visible()) return;
  const bool scatter = plan().lands(reel);
  if (scatter) showReelBonusBg(reel, true);
  if (multiplierShown()) return;
  if (scatter) panels_.setScatterDisplay(reel);
  if (!spin().cellsWith(kWild).empty()) panels_.setWildDisplay();
}

void WildRespin::showReelBonusBg(int reel, bool show) {
  engine::setVisible(part(numbered("reel_scatter_bg_%d", reel)), show);
}

void WildRespin::afterReels(SlotSpinData&, StepChain& chain) {
  if (isHideFreeSpinLast()) return;
  for (const int reel : kMiddleReels) showReelBonusBg(reel, false);
  if (nudgeReels_.any()) displayReelNudge(chain);
  if (respinMode_) chain.call([this] { aniWildMultiplier("aniNormal"); });
}

// ---- sliding reels ----

// All take the same time; the last one started ends the wait.
void WildRespin::displayReelNudge(StepChain& chain) {
  std::vector<BatchReel*> reels;
  for (int reel = 0; reel < kReels; ++reel)
    if (nudgeReels_[reel] && batchReel(reel)) reels.push_back(batchReel(reel));
  for (BatchReel* reel : reels) reel->stopAllAnimation();
  chain.wait(0.5f).until([this, reels](Done done) {
    playSound({.name = "wild_nudge", .forced = true});
    for (BatchReel* reel : reels)
      reel->nudge(std::vector(kRows, kWild), -kNudge, 0.5f, engine::Curve::BounceOut,
                  reel == reels.back() ? done : nullptr);
  });
}

// The wells fill from below, one after the other: camels in the outer ones, wilds between them.
void WildRespin::displayFreespinStart(const Step& now) {
  payCycle.stopPayLine();
  sound.playSound("free_lineup");
  const auto arrived = [this, now] { later(this, 0.1f, [now] { now.done(); }); };
  for (int reel = 0; reel < kReels; ++reel)
    later(this, 0.08f * static_cast<float>(reel), [this, reel, arrived] {
      const bool last = reel == kReels - 1;
      batchReel(reel)->nudge(std::vector(kRows, reel == 0 || last ? kCamel : kWild), -kRows, 1, engine::Curve::BackOut,
                             last ? Done(arrived) : nullptr);
    });
}
