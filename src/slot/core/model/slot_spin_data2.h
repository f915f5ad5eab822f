#pragma once

// Spin results of machines served over HTTP: the answer itself says how many spins were added.
#include "slot/core/model/slot_spin_data.h"

class SlotSpinData2 : public SlotSpinData {
 public:
  bool isFreeSpinMaster() const override;
  bool isFreeSpin() const override;
  int getExtraFreeSpin() const override;
};
