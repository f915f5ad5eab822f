#pragma once

// A shower of coins on its way from one node to another. Kept for others: the game itself makes none.
#include "engine/gfx/draw.h"
#include "engine/widgets/widgets.h"

class CoinAction : public engine::Layout {
 public:
  static CoinAction* create() { return engine::make<CoinAction>(); }
  bool init() override;
  void setActionTarget(engine::Node* source, engine::Node* target);

 private:
  engine::ParticleSystem* coins_ = nullptr;
};
