#pragma once

// Glows and sparkles that the model lists as symbols, played once on another node.
#include "engine/anim/action.h"
#include "engine/gfx/picture.h"
#include "slot/core/model/slot_model.h"

// In the middle of `on`, after `delay` seconds. Without the node or the animation nothing happens.
inline void flashSymbolEffect(engine::Node* on, int symbol, int z, float delay, float scale = 1) {
  namespace act = engine::act;
  engine::Animation* frames = engine::animations().get(SlotModel::getInstance()->getSymbolName(symbol));
  if (!on || !frames || frames->frames().empty()) return;
  engine::Sprite* sprite = engine::Sprite::create(frames->frames().front().get());
  sprite->setVisible(false);
  sprite->setScale(scale);
  sprite->setPosition({on->size().w / 2, on->size().h / 2});
  on->add(sprite, z);
  sprite->run(act::seq({act::delay(delay), act::show(), act::animate(frames), act::remove()}));
}
