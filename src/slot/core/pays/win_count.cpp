#include "slot/core/pays/win_count.h"

#include "engine/anim/action.h"
#include "engine/scenefile/scenefile.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_spin_data.h"
#include "ui/number_action.h"

namespace act = engine::act;

namespace {

bool isLastFreeSpin(const SlotSpinData& spin) {
  return spin.isFreeSpin() && spin.getFreeIndex() >= spin.getFreeSpin();
}

}  // namespace

void WinCount::init() {
  layer_ = engine::loadScene(machine_.spec.scene.winCoinFile);
  if (!layer_) return;
  text_ = layer_->child<engine::Label>("coinText");
  particles_ = layer_->child<engine::ParticleSystem>("coinParticle");
  if (text_) textScale_ = text_->scale().x;
  showParticles(false);
  layer_->setVisible(false);
  layer_->setPosition({machine_.spec.scene.winCoinX, machine_.spec.scene.winCoinY});
  machine_.getSlotLayer()->add(layer_);
  machine_.popups.placeUnderPopups(layer_);
}

void WinCount::run(std::function<void()> counted, float length) {
  const SlotSpinData& spin = machine_.spin();
  const CountSpec& spec = machine_.spec.count;
  const bool big = machine_.isBigWin(), last = isLastFreeSpin(spin);
  const float seconds = machine_.getTotalWinCoin() == 0 ? 0 : length > 0 ? length : machine_.getCoinAnimationDuration();
  engine::Node* stage = machine_.getSlotLayer();
  counted_ = std::move(counted);
  running_ = true;
  locked_ = spec.lockLong && seconds > 3;
  if (locked_) machine_.later(stage, 1, [this] { locked_ = false; });
  if (seconds > 0) {
    const float rest = last && spec.restLast != spec.rest ? spec.restLast : big ? spec.restBig : spec.rest;
    const auto quiet = spec.soundThroughRest ? nullptr : act::call([this] { machine_.sound.stopWinSound(); });
    stage->run(act::seq({act::delay(seconds), quiet, act::delay(rest), act::call([this] { end(); })}));
    machine_.sound.playWinSound();
    showFigures(seconds);
  } else if (spin.isFreeSpin()) {
    stage->run(act::seq({act::delay(last ? spec.emptyLast : spec.empty), act::call([this] { end(); })}));
  } else {
    end();
  }
}

void WinCount::showFigures(float seconds) {
  const SlotSpinData& spin = machine_.spin();
  begun_ = true;
  if (spin.getFreeSpinLastDisplay() || (!spin.isFreeSpin() && !spin.isFreeSpinMaster()))
    machine_.getSlotScene()->setCoinAndAction(machine_.getLastCoin(), machine_.getTotalWinCoin(), seconds);
  machine_.runWinCoinAction(seconds);
}

void WinCount::showWin(float seconds) {
  const SlotSpinData& spin = machine_.spin();
  const uint64_t total = machine_.getTotalWinCoin();
  const bool closing = spin.getFreeSpinLastDisplay(), big = machine_.isBigWin();
  SlotRoom& room = *machine_.getSlotScene();
  if (closing)
    room.runWinCoinAction(total, 0, seconds);
  else
    room.runWinCoinAction(machine_.getPrevTotalWinCoin(), total, seconds);
  if (!layer_ || !text_ || !(big || spin.isFreeSpin() || closing)) return;
  layer_->stopActions();
  layer_->setOpacity(0);
  layer_->setVisible(true);
  layer_->run(act::fadeIn(0.5f));
  text_->stopActions();
  text_->run(NumberAction::create(0, closing ? total : machine_.getCurrentTotalWinCoin(), seconds));
  if (!big || !particles_) return;
  if (machine_.spec.count.dimOnBig) machine_.popups.showPopupBackground(true);
  showParticles(true);
}

void WinCount::end() {
  if (!std::exchange(running_, false)) return;
  machine_.sound.stopWinSound();
  machine_.getSlotScene()->stopSpin();
  fadeOut(0, machine_.spec.count.fade);
  finish();
}

void WinCount::finish() {
  if (const auto counted = std::exchange(counted_, nullptr)) counted();
}

void WinCount::cut() {
  if (locked_ || !std::exchange(running_, false)) return;
  const CountSpec& spec = machine_.spec.count;
  SlotRoom& room = *machine_.getSlotScene();
  machine_.getSlotLayer()->stopActions();
  room.stopSpin();
  machine_.sound.stopWinSound();
  room.stopCoinAction();
  room.stopWinCoinAction();
  if (!layer_ || !layer_->visible()) return finish();
  engine::stop(text_);  // it shows its end
  fadeOut(machine_.isBigWin() ? spec.cutRestBig : spec.cutRest, spec.cutFade, [this] { finish(); });
}

void WinCount::stop() {
  running_ = begun_ = false;
  counted_ = nullptr;
  if (!layer_) return;
  layer_->stopActions();
  layer_->setVisible(false);
  engine::stop(text_);
  showParticles(false);
}

void WinCount::showParticles(bool on) {
  if (!particles_) return;
  particles_->setVisible(on);
  if (on)
    particles_->restart();
  else
    particles_->stop();
}

void WinCount::fadeOut(float rest, float seconds, std::function<void()> gone) {
  if (!layer_ || !layer_->visible()) return gone ? gone() : void();
  showParticles(false);
  layer_->stopActions();
  layer_->run(
      act::seq({act::delay(rest), act::fadeOut(seconds), act::hide(), gone ? act::call(std::move(gone)) : nullptr}));
}
