#pragma once

// Prizes that the server gives in line bets.
#include <algorithm>
#include <cstdint>

#include "slot/core/model/slot_model.h"

inline uint64_t coinsOfLineBets(int lineBets) {
  return static_cast<uint64_t>(std::max(lineBets, 0)) * SlotModel::getInstance()->getCurrentLineBet();
}
