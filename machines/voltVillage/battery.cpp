// The battery beside the reels, and the sparks that wilds send to it.
#include <algorithm>

#include "engine/core/log.h"
#include "machines/voltVillage/theme.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

namespace {

constexpr uint64_t kChargeOfAStep = 3000;
constexpr int kChargeFigure = 4;  // it follows the four jackpots, in "freewheel" and in the model's list

engine::ActionPtr blinkIn() {
  return act::repeat(act::seq({act::delay(0.2f), act::hide(), act::delay(0.2f), act::show()}), 2);
}

}  // namespace

int VodezoziZuveziz::getBatteryStep(uint64_t charge) {
  return static_cast<int>(std::min<uint64_t>(charge / kChargeOfAStep, kBatterySteps));
}

// Each bet has a battery of its own. The charge of a running spin waits for its sparks.
bool VodezoziZuveziz::updateProgressive() {
  if (!SlotMachine::updateProgressive()) return false;
  const std::vector<uint64_t>& figures = SlotModel::getInstance()->getProgressive();
  if (spinActive() || figures.size() <= kChargeFigure) return true;
  const uint64_t charge = figures[kChargeFigure];
  if (charge != 0) engine::notef("VodezoziZuveziz::updateProgressive -> onBetChange: set battery ani");
  part(kBatteryLayer)->stopActions();  // the last spin's charge may still be on its way
  updateBatteryStepAni(getBatteryStep(charge));
  return true;
}

void VodezoziZuveziz::displayEagleEyeUp() {
  const SlotModel& model = *SlotModel::getInstance();
  for (int cell = 0; cell < model.getReelCount() * model.getRowCount(); ++cell) {
    if (const int id = spin().symbolAt(cell); id < 0 || !model.isWildSymbol(id)) continue;
    eagleEyePool_.fly(cell, part(kBatteryLayer));
    sound.playSound("wild_up");
  }
}

// Read at once: when the sparks have arrived, the next spin may be on show.
void VodezoziZuveziz::displayBatteryStep(const SlotSpinData& spin) {
  if (!spin.getFreeWheelArray()) return;
  const int step = getBatteryStep(std::max(0LL, spin.numbers("freewheel").at(kChargeFigure)));
  later(part(kBatteryLayer), 1, [this, step] { updateBatteryStepAni(step); });
}

// New segments blink in; of an empty battery only the top one does.
void VodezoziZuveziz::updateBatteryStepAni(int step) {
  const int shown = gaugeSegments_.level();
  gaugeSegments_.fill(step);
  for (int segment = shown == 0 ? std::max(step, 1) : shown + 1; segment <= step; ++segment)
    engine::run(gaugeSegments_.node(segment), blinkIn());
}

void VodezoziZuveziz::chargedBatteryAni(Done charged) {
  engine::Node* battery = part(kBatteryLayer);
  battery->stopActions();
  sound.playBGMSound("bonus_pick_intro");
  updateBatteryStepAni(kBatterySteps);
  const auto flicker = act::repeat(act::seq({act::fadeOut(0.1f), act::fadeIn(0.1f)}), 3);
  const auto rattle = act::repeat(act::seq({act::rotateTo(0.05f, 10), act::rotateTo(0.05f, -10)}), 2);
  const auto swell = act::repeat(act::seq({act::scaleTo(0.1f, 1.2f), act::scaleTo(0.1f, 1)}), 2);
  battery->run(act::seq({act::delay(1.5f), flicker, act::delay(0.5f), rattle, act::rotateTo(0.05f, 0), act::delay(0.5f),
                         swell, act::delay(0.5f), act::call(std::move(charged))}));
}
