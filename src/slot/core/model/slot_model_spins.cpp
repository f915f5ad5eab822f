// The results that wait to be shown, and the series of free spins that runs through them.
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/model/slot_spin_data_factory.h"

SlotSpinData* SlotModel::setJsonSpinData(const jsonw::Value* answer) {
  return queue(answer, false);
}

SlotSpinData* SlotModel::setHttpJsonSpinData(const jsonw::Value* answer) {
  return queue(answer, true);
}

SlotSpinData* SlotModel::queue(const jsonw::Value* answer, bool http) {
  const Result made = SlotSpinDataFactory::getInstance()->createSlotSpinData(kind_, answer, http);
  // The queue's reference keeps the result alive after `made` goes, so the plain pointer returned
  // stays good while it is queued.
  if (made) spinQueue_.push_back(made);
  return made.get();
}

SlotSpinData* SlotModel::getNextSpinData() {
  if ((current_ && current_->isActive()) || spinQueue_.empty()) return nullptr;
  current_ = spinQueue_.front();
  spinQueue_.pop_front();
  const bool closing = current_->getFreeSpinLastDisplay();
  // The closing display is the spin that won the series, shown again; its old counters would make
  // the series look open, so zeros are used.
  freeGame_ = closing ? 0 : current_->getFreeGame();
  freeKind_ = closing ? 0 : current_->getFreeKind();
  freeSpin_ = closing ? 0 : current_->getFreeSpin();
  freeIndex_ = closing ? 0 : current_->getFreeIndex();
  respin_ = closing ? 0 : current_->getReSpin();
  return current_.get();
}

bool SlotModel::hasMoreSpinData() const {
  return (current_ && current_->isActive()) || !spinQueue_.empty();
}

void SlotModel::stopSpin() {
  if (!current_) return;
  const SlotSpinData& spin = *current_;
  beforeFreeSpin_ = spin.getFreeSpin();
  // The mark for the last display keeps the closing spin from starting its series anew.
  if (spin.isFreeSpinMaster() && !spin.getFreeSpinLastDisplay()) {
    master_ = current_;
    return;
  }
  if (!spin.isFreeSpin() || !master_) return;
  master_->addTotalPayCoin(spin.getTotalPayCoin());
  master_->addTotalWinCoin(spin.getTotalWinCoin());
  // A respin still due holds the series open, even at free spin 10 of 10.
  if (!isLastFreeSpin() || spin.getReSpin() != 0) return;
  // The series is over: the spin that won it is shown once more, with the sum.
  master_->setFreeSpinLastDisplay(true);
  // Back to the first step, so that the result can be played through a second time.
  master_->setState(Step::Begin);
  master_->clearChangeUserLevel();
  if (!freeSpinModel_.getLastView()) master_->copySpinPay(spin);
  // At the front, so the sum is shown before results that already wait.
  spinQueue_.push_front(master_);
  master_ = nullptr;
}

bool SlotModel::isLastFreeSpin() const {
  return current_ && current_->isFreeSpin() && current_->getFreeSpin() == current_->getFreeIndex();
}

bool SlotModel::inSeries() const {
  return current_ && (current_->isFreeSpin() || (master_ && current_->getFreeIndex() != 0));
}

void SlotModel::clearFreeSpinMaster() {
  master_ = nullptr;
  beforeFreeSpin_ = 0;
}

const SlotModel::Strips* SlotModel::getSpinSymbols() const {
  // Before the first result is taken there is neither, and the answer is null.
  const Result& shown = current_ ? current_ : master_;
  return shown ? &shown->getSymbols() : nullptr;
}

void SlotModel::clearSpinData() {
  current_ = master_ = nullptr;
  spinQueue_.clear();
}
