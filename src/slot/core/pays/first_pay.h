#pragma once

// Where a cycle of pays begins.
#include <algorithm>

#include "slot/core/model/slot_spin_data.h"

// The index of the first pay that lies on no line; 0 without one.
inline int firstOffLinePay(const SlotSpinData& spin) {
  const auto& pays = spin.getPays();
  const auto found = std::ranges::find_if(pays, [](const PayData* pay) { return pay->getLine() < 0; });
  return found == pays.end() ? 0 : static_cast<int>(found - pays.begin());
}
