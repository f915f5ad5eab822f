#include "slot/animated/slot_machine2.h"

#include "slot/animated/animated_spec.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/popups/level_up_show.h"

SlotMachine2::SlotMachine2(MachineSpec record) : SlotMachine(sequencedMachine(std::move(record))) {}

// ---- the list ----

void SlotMachine2::prepareSpin() {
  SlotMachine::prepareSpin();
  stateList.clear();
  setSpinDataState();
}

bool SlotMachine2::setSpinDataState() {
  stateList = {1, 10, 15};
  if (spin().getPayCount() > 0) addStates({30});
  addSummaryAndWin();
  return appendEnd();
}

void SlotMachine2::addSummaryAndWin() {
  if (spin().getFreeSpinLastDisplay()) addStates({35});
  if (spin().getTotalWinCoin() != 0) addWinStates();
}

bool SlotMachine2::appendEnd(int extra) {
  const SlotSpinData& now = spin();
  if (inlineFreeSpinSummary()) {
    addStates({35});
    addWinStates();
  } else if (!now.getFreeSpinLastDisplay() && (now.isFreeSpinMaster() || now.getExtraFreeSpin() > 0)) {
    addStates({60});
  }
  if (extra != 0) addStates({extra});
  if (now.isChangeUserLevel()) addStates({90});
  addStates({100, kFinished});
  return true;
}

int SlotMachine2::nextState(const SlotSpinData&, int) {
  if (stateList.empty()) return kFinished;
  const int next = stateList.front();
  stateList.pop_front();
  return next;
}

bool SlotMachine2::runStep(int code) {
  constexpr float kAllLines = 1;
  if (code == 100 && (!spin().getFreeSpinLastDisplay() || inlineFreeSpinSummary())) takeLevel(*this, spin());
  if (code == 100) getSlotScene()->stopSpin();  // a spin without a win has had no count to tell it
  if (code == 31)
    displayAllPayLine(kAllLines);
  else if (code == 32)
    displayEachPayLine(eachPayLineInterval);
  else
    return SlotMachine::runStep(code);
  return true;
}

// ---- steps ----

void SlotMachine2::endStepAfter(float seconds) {
  later(getSlotLayer(), std::max(seconds, 0.0f), [now = step()] { now.done(); });
}

bool SlotMachine2::onlyTriggerPays() const {
  return spin().getPayCount() == 1 && (spin().isFreeSpinMaster() || spin().getPayData(-1));
}

void SlotMachine2::displayAllPayLine(float seconds) {
  if (!spin().getFreeSpinLastDisplay()) {
    stopAnimation();
    if (spin().getPayCount() > 0 && !onlyTriggerPays() && payCycle.showAll()) return endStepAfter(seconds);
  }
  step().done();
}

void SlotMachine2::displayEachPayLine(float seconds) {
  constexpr float kFirstPay = 1.0f / 12;
  const bool closing = spin().getFreeSpinLastDisplay();
  if (!isHideFreeSpinLast()) stopAnimation();
  if (isHideFreeSpinLast() || spin().getPayCount() == 0 || (!closing && onlyTriggerPays())) return void(step().done());
  if (closing)
    showPayLine(spin().getPayDataIndex(-1), true);
  else
    payCycle.showEach(kFirstPay, spec.pays.every);
  endStepAfter(seconds);
}

void SlotMachine2::displayLevelUp() {
  if (spin().getFreeSpinLastDisplay() && !inlineFreeSpinSummary())
    step().done();
  else
    showLevelUp(*this, step(), false);
}
