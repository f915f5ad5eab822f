#pragma once

// The layer over each reel, on which the wolves and the moon wilds are drawn. Each spin begins with empty ones.
#include "slot/core/features/cell_overlay.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"

namespace silver_pack {

inline engine::Node* reelAniLayer(const SlotMachine& machine, int reel) {
  return machine.part(numbered("reel_ani_%d", reel));
}

// To the middle of the cell, in the layer of its reel.
inline void putOnCell(const SlotMachine& machine, engine::Node& node, int cell) {
  engine::Node* layer = reelAniLayer(machine, SlotModel::getInstance()->getReelIndex(cell));
  node.setPosition(layer->toLocal(cellCentre(machine, cell)));
  layer->add(&node);
}

inline void playForever(engine::Node& sprite, const char* animation) {
  if (engine::Animation* frames = engine::animations().get(animation))
    sprite.run(engine::act::forever(engine::act::animate(frames)));
}

}  // namespace silver_pack
