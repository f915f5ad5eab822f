// The skeleton machine's spin: its states, its kinds of win, its sounds.
#include "slot/animated/spine_slot_machine.h"

#include <algorithm>

#include "base/sound_manager.h"
#include "slot/animated/animated_spec.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/pays/win_ratio.h"

SpineSlotMachine::SpineSlotMachine(MachineSpec record)
    : RingMachine(skeletonMachine(std::move(record))), complete(completePopup()) {
  ringOptions.skeletons = true;
}

bool SpineSlotMachine::initBase() {
  const SlotCongratulation& summary = model().getCongratulationModel();
  completeLayer_ = popups.findLayer(summary.getCompleteLayer(), summary.getCompleteCSB());
  if (!spec.free.lookNode.empty()) SpineSlotMachine::setFreeSpinBackground(false);
  return RingMachine::initBase();
}

// ---- states ----

void SpineSlotMachine::prepareSpin() {
  clearPaySound();
  paySoundMap.clear();
  featureWinCoin = 0;
  winKind_ = 0;
  payTable.closePayTableLayer();
  initAllPay();
  checkJackpot();
  RingMachine::prepareSpin();
  checkPaySound();
  firstSpin = false;
}

bool SpineSlotMachine::setSpinDataState() {
  stateList = {Step::Bet, Step::Launch, Step::Reels, Step::Result, Step::Pays};
  addSummaryAndWin();
  return appendEnd();
}

bool SpineSlotMachine::runStep(int code) {
  const Step now = step();
  const auto run = [&](void (SpineSlotMachine::*hook)(SlotSpinData&, StepChain&)) {
    StepChain chain(*this);
    (this->*hook)(spin(), chain);
    chain.start([now] { now.done(); });
  };
  if (code == Step::Pause) {
    paySoundMapActive = true;
    getKindOfWin();  // kept for the pays that go round after the spin
  }
  if (code == Step::Pause || code == Step::Finished) checkStopSinEachPayPayLine();
  switch (code) {
    case Step::Begin:
      prepareSpin();
      now.done();
      return true;
    case Step::Bet:
      startSpin();
      return true;
    case Step::Respin:
      run(&SpineSlotMachine::displayRespin);
      return true;
    case Step::CountAlone:
      displayCoinAnimation();
      return true;
    case Step::WinPopup:
      displayWinPopup();
      return true;
    case Step::SplitCount:
      displayFeatureCoinAction();
      return true;
    case Step::Sticky:
      run(&SpineSlotMachine::displaySticky);
      return true;
    default:
      return RingMachine::runStep(code);
  }
}

bool SpineSlotMachine::takesBet(const SlotSpinData& spin) const {
  return RingMachine::takesBet(spin) && !isRespin();
}

bool SpineSlotMachine::dontCheckBetCoin() const {
  return RingMachine::dontCheckBetCoin() || spin().getReSpin() > 0;
}

void SpineSlotMachine::startSpin() {
  if (!isHideFreeSpinLast()) {
    stopPayLine();
    if (isRespin() && !spin().isFreeSpin()) getSlotScene()->setWin(0);
  }
  RingMachine::startSpin();
}

void SpineSlotMachine::stopSpin() {
  if (respinState == 3) clearSticky();
  RingMachine::stopSpin();
}

void SpineSlotMachine::stopAutoSpin() {
  checkStopSinEachPayPayLine();
}

void SpineSlotMachine::displayCoinAnimation() {
  const Step now = step();
  const auto counted = [this, now] {
    if (!now.valid()) return;
    runHook(&SpineSlotMachine::afterCount, [this, now] {
      if (now->getFreeSpinLastDisplay()) endFreeSpin();
      now.done();
    });
  };
  runHook(&SpineSlotMachine::beforeCount, [this, counted] { winCount.run(counted); });
}

void SpineSlotMachine::displayFeatureCoinAction() {
  const bool stopLines = spec.count.second.stopLines;
  stopAnimation();
  if (getCurrentTotalWinCoin() > featureWinCoin) displayAllPayLineNotNextState();
  StepChain lines(*this);
  winCount.countLines(featureWinCoin, lines, [this, stopLines] {
    if (stopLines) stopAllPayLineNotNextState(true);
  });
  lines.start([this, now = step()] {
    if (!now.valid()) return;
    StepChain feature(*this);
    winCount.countFeature(featureWinCoin, feature);
    displayMultipleCoinAction(spin(), feature);
    winCount.endFeature(feature);
    feature.start([now] { now.done(); });
  });
}

// ---- reels ----

std::vector<int> SpineSlotMachine::getStrip(int reel) const {
  const auto has = [reel](const auto& strips) {
    return static_cast<size_t>(reel) < strips.size() && !strips[reel].empty();
  };
  if (isRespin() && spin().isFreeSpin() && has(freeRespinArrays)) return freeRespinArrays[reel];
  return isRespin() && has(mainRespinArrays) ? mainRespinArrays[reel] : RingMachine::getStrip(reel);
}

bool SpineSlotMachine::isAnimationSymbol(int reel, int, int id) const {
  return art.landsAlways(id) || (model().isScatterSymbol(id) && plan().lands(reel));
}

bool SpineSlotMachine::setReelAccel(int reel, bool on, const Clip& clip) {
  const AccelSpec& effect = spec.accel.front();
  std::string name = effect.node;
  if (const size_t at = name.find("%d"); at != name.npos) name.replace(at, 2, std::to_string(reel));
  engine::Node* node = part(name);
  stopClip(node);
  engine::setVisible(node, on);
  if (on) playClip(node, clip.kind == Clip::None ? effect.clip : clip);
  return node != nullptr;
}

// ---- how big a win is ----

int SpineSlotMachine::getKindOfWin() const {
  if (spinActive() && winKind_ != 5) {
    const auto least = static_cast<uint64_t>(static_cast<double>(model().getTotalBet()) * model().getBigWinRate());
    const uint64_t win = spin().getTotalWinCoin();
    winKind_ = special.isGreatWin() && !inlineFreeSpinSummary() ? 4
               : isIncredibleWin()                              ? 3
               : isMegaWin()                                    ? 2
                                                                : win > 0 && win >= least;
  }
  if (special.lucky()) winKind_ = 5;
  return winKind_;
}

float SpineSlotMachine::getCoinAnimationDuration() const {
  const uint64_t win = getCurrentTotalWinCoin();
  if (inlineFreeSpinSummary() && isBigWin())  // as long as any other big win
    return countUpSeconds(win, model().getTotalBet(), model().getCurrentLineBet(), spec.count.least);
  return win == 0 ? 0 : std::max(RingMachine::getCoinAnimationDuration(), spec.count.least);
}

void SpineSlotMachine::checkJackpot() {
  jackpotPay = 0;
  if (!isCurrentSpinDataJackpot()) return;
  for (const PayData* pay : spin().getPays())
    if (pay->getJackpot() > 0 || pay->getLine() == PayData::Bonus) jackpotPay += pay->getPay();
}

// ---- series ----

void SpineSlotMachine::displayInitFreeSpinLayer() {
  RingMachine::displayInitFreeSpinLayer();
  sound.stopSlotIntro(false);
  playSlotBGMSound(spec.music.free);
}

void SpineSlotMachine::setFreeSpinBackground(bool free) {
  RingMachine::setFreeSpinBackground(free);
  const FreeSpinSpec& look = spec.free;
  if (look.lookNode.empty()) return;
  playClip(part(look.lookNode),
           {.kind = Clip::Skeleton, .name = "bgani", .first = free ? look.lookFree : look.lookMain, .loop = true});
}

// ---- sounds ----

bool SpineSlotMachine::hasSoundResource(const std::string& name) {
  return SoundManager::getInstance()->find(name);
}

void SpineSlotMachine::playSlotBGMSound(const std::string& name) {
  sound.stopBGMSound();
  if (name.empty())
    sound.playFittingMusic();
  else if (hasSoundResource(name))
    sound.playBGMSound(name);
}

void SpineSlotMachine::playReelStopSound(int reel) {
  if (spin().getFreeSpinLastDisplay() || forceStopped()) return;
  const std::vector<int>& kinds = plan().symbolEffectSoundKinds;
  if (static_cast<size_t>(reel) >= kinds.size() || !playSlotEffectSound(kinds[reel], reel))
    playSlotEffectSound(2, reel);
}

bool SpineSlotMachine::playSlotEffectSound(int kind, int reel) {
  constexpr const char* kNames[] = {"scatter", "reel_stop", "wild", "jackpot"};
  if (kind < 1 || kind > 4 || forceStopped()) return false;
  sound.play(kind == 2 ? spec.sound.stop : SoundRow{.name = kNames[kind - 1], .number = Number::ByReel, .first = 0},
             reel);
  return true;
}

void SpineSlotMachine::playReelAccelSound(int reel) {
  if (!forceStopped()) sound.play(spec.accel.front().sound, reel);
}

void SpineSlotMachine::stopReelAccelSound() {
  sound.stop(spec.accel.front().sound);
}

void SpineSlotMachine::playPaySound(int pay) {
  const auto found = paySoundMap.find(pay);
  if (!paySoundMapActive || found == paySoundMap.end()) return;
  paySoundName_ = found->second;
  playSound({.name = paySoundName_, .forced = true});
}

void SpineSlotMachine::stopPaySound() {
  if (!paySoundName_.empty()) sound.stopSound(std::exchange(paySoundName_, {}));
}

void SpineSlotMachine::clearPaySound() {
  stopPaySound();
  paySoundMapActive = false;
}
