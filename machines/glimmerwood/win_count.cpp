// How Glimmerwood counts a win: in one go, or a lead amount and then one stage for each multiplying wild.
#include <algorithm>

#include "base/numbers.h"
#include "engine/anim/action.h"
#include "machines/glimmerwood/theme.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "ui/number_action.h"

namespace act = engine::act;

namespace {

constexpr float kCount = 0.75f, kStageGap = 1.125f, kLastRest = 1.5f;

// Null without such a picture.
engine::Sprite* addOverlay(engine::Node* wild, const std::string& picture, engine::Vec2 offset) {
  engine::SpriteFrame* frame = wild ? engine::frames().get(picture) : nullptr;
  if (!frame) return nullptr;
  engine::Sprite* overlay = engine::Sprite::create(frame);
  overlay->setName(picture);
  overlay->setPosition(engine::Vec2{wild->size().w / 2, wild->size().h / 2} + offset);
  wild->add(overlay);
  return overlay;
}

engine::Animation* swelling(int factor) {
  return engine::animations().get(numbered("multiply_wild_x%d", factor));
}

}  // namespace

bool FairyForest::isExistingMultiplyWild() {
  const SlotModel& model = *SlotModel::getInstance();
  const uint64_t win = spin().getTotalWinCoin();
  uint64_t reached = 0;
  multiplyPayInfos_.clear();
  for (int reel = 0; reel < model.getReelCount(); ++reel) {
    for (int row = 0; row < model.getRowCount(); ++row) {
      const int symbol = spin().getSymbol(reel, row), cell = row * model.getReelCount() + reel;
      if (factorOf(symbol) < 2) continue;
      uint64_t share = 0;
      for (const PayData* pay : spin().getPays())
        if ((pay->getPos() >> cell) & 1) share += pay->getOriPay() * factorOf(symbol);
      if (share == 0) continue;
      reached = std::min(reached + share, win);
      multiplyPayInfos_.push_back({symbol, cell, reached});
    }
  }
  if (multiplyPayInfos_.empty()) return false;
  multiplyPayInfos_.insert(multiplyPayInfos_.begin(), {.pay = multiplyPayInfos_.front().pay / 2});
  multiplyPayInfos_.back().pay = win;
  return true;
}

void FairyForest::afterReels(SlotSpinData&, StepChain&) {
  if (isExistingMultiplyWild()) blockInput(true);
}

void FairyForest::blockInput(bool on) {
  on ? getSlotLayer()->pauseEvents() : getSlotLayer()->resumeEvents();
  getSlotScene()->setSpinBlock(on);
}

// ---- the figures ----

float FairyForest::getCoinAnimationDuration() const {
  const float full = SlotMachine::getCoinAnimationDuration();
  return full == 0 || isCurrentSpinDataJackpot() ? full : kCount;
}

// None that the end of the count would cut off: "winning" rings out.
WinSounds FairyForest::getWinSounds() const {
  return {};
}

void FairyForest::runWinCoinAction(float seconds) {
  sound.playSound("winning");
  countUp(0, getCurrentTotalWinCoin(), seconds);
}

void FairyForest::countUp(uint64_t from, uint64_t to, float seconds) {
  if (spin().getFreeSpinLastDisplay())
    getSlotScene()->runWinCoinAction(to, 0, seconds);
  else
    getSlotScene()->runWinCoinAction(getPrevTotalWinCoin() + from, getPrevTotalWinCoin() + to, seconds);
  if (engine::Label* figure = winCount.showFigure()) {
    figure->stopActions();
    figure->run(NumberAction::create(from, to, seconds));
  }
  if (!isCurrentSpinDataJackpot()) return;
  sound.stopBGMSound();
  sound.playBGMSound("bigwin");
}

// ---- in stages ----

void FairyForest::displayWin() {
  if (multiplyPayInfos_.empty()) return SlotMachine::displayWin();
  const float lead = getCoinAnimationDuration();
  sound.playSound("winning");
  countStage(0, lead);
  StepChain chain(*this);
  chain.wait(lead).call([this] { playMultiplyWildAction(); });
  for (size_t stage = 1; stage < multiplyPayInfos_.size(); ++stage)
    chain.wait(kStageGap).call([this, stage] { countStage(stage, kCount); });
  const engine::Animation* last = swelling(factorOf(multiplyPayInfos_.back().symbol));
  chain.wait((last ? last->secondsPerFrame() * static_cast<float>(last->frames().size()) : 0) + kLastRest);
  stopStages_ = chain.stopper();
  chain.start([this] { stopCoinAnimation(spec.count.fade); });
}

// Hurried, the stages that are left are skipped and the whole win stands at once.
void FairyForest::forceStopCoinAction() {
  SlotMachine::forceStopCoinAction();
  if (!stopStages_) return;
  std::exchange(stopStages_, nullptr)();
  creditWin(0, 0);
  getSlotScene()->stopWinCoinAction();
  engine::stop(winCount.figure());
  engine::setText(winCount.figure(), getCurrencyString(getCurrentTotalWinCoin()));
  StepChain(*this).wait(spec.count.cutFade).start([this] { stopCoinAnimation(0); });
}

// The overlays stay until the reels next turn.
void FairyForest::playMultiplyWildAction() {
  for (size_t stage = 1; stage < multiplyPayInfos_.size(); ++stage) {
    const int factor = factorOf(multiplyPayInfos_[stage].symbol);
    engine::Node* wild = symbolNode(multiplyPayInfos_[stage].position);
    addOverlay(wild, numbered("bg_wild_x%d.png", factor), {0, 0.375f});
    engine::Sprite* number = addOverlay(wild, numbered("multiply_wild_x%d", factor), {3, 0});
    if (!number || !swelling(factor)) continue;
    number->setScale(1 / kWildScale);
    number->run(act::seq({act::delay(static_cast<float>(stage) * kStageGap), act::call([number] { number->setZ(1); }),
                          act::animate(swelling(factor)), act::call([number] { number->setZ(0); })}));
  }
}

void FairyForest::countStage(size_t stage, float seconds) {
  const FairyForestMultiplyPayInfo& info = multiplyPayInfos_[stage];
  creditWin(minusFloor0(getCurrentTotalWinCoin(), info.pay), seconds);
  countUp(stage == 0 ? 0 : multiplyPayInfos_[stage - 1].pay, info.pay, seconds);
  if (stage > 0) sound.playSound(numbered("wild_%dx", factorOf(info.symbol)));
}

// What a series wins reaches the top bar only at its end.
void FairyForest::creditWin(uint64_t toCome, float seconds) {
  if (spin().getFreeSpinLastDisplay() || (!spin().isFreeSpin() && !spin().isFreeSpinMaster()))
    getSlotScene()->setCoinAndAction(minusFloor0(getLastCoin(), toCome), minusFloor0(getTotalWinCoin(), toCome),
                                     seconds);
}

void FairyForest::stopCoinAnimation(float fadeSeconds) {
  stopStages_ = nullptr;
  blockInput(false);
  getSlotScene()->stopSpin();
  winCount.clearWinCoinLayer(0, fadeSeconds);
  displayWinPopup();
}
