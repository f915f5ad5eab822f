#pragma once

// A reel of three rows that also shows a part of the symbols beyond both edges.
#include "slot/core/reels/batch_reel.h"

class ZevevadoVodovaReelView : public BatchReel {
 public:
  bool init(SlotMachine& machine, int reel, engine::Size size);
};
