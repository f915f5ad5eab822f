#include "slot/core/model/slot_spin_data2.h"

bool SlotSpinData2::isFreeSpinMaster() const {
  return master_ || (freeGame_ >= 1 && freeIndex_ == 0);
}

bool SlotSpinData2::isFreeSpin() const {
  return freeGame_ >= 1 && freeIndex_ > 0;
}

int SlotSpinData2::getExtraFreeSpin() const {
  return extraFreeSpin_;
}
