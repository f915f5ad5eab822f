#pragma once

// A reel of three rows that also shows a part of the symbols beyond both edges.
#include <string>

#include "slot/core/reels/batch_reel.h"

class ZevevadoVodovaReelView : public BatchReel {
 public:
  bool init(SlotMachine& machine, int reel, engine::Size size);

  static std::string getProgressiveImage(int id);  // the burning picture of a low or high symbol; others: ""

  // ---- kept for others: the game itself calls none of these ----
  static bool getSymbolLevel(int id, int& plain);  // false: `id` has no level
};
