#pragma once

// The order in which features visit cells: down the first reel, then down the next.
#include <vector>

#include "slot/core/model/slot_model.h"

inline std::vector<int> cellsReelByReel() {
  const SlotModel& model = *SlotModel::getInstance();
  std::vector<int> cells;
  for (int reel = 0; reel < model.getReelCount(); ++reel)
    for (int row = 0; row < model.getRowCount(); ++row) cells.push_back(reel + row * model.getReelCount());
  return cells;
}
