/*
 * Sends a coin particle system from one node to another; init() loads it hidden, setActionTarget()
 * works out both ends and starts the flight.
 */
#include "ui/coin_action.h"

#include "engine/anim/action.h"
#include "engine/core/log.h"

namespace act = engine::act;

bool CoinAction::init() {
  if (!engine::Layout::init()) return false;
  coins_ = engine::ParticleSystem::create("common/particle_coin.plist");
  if (!coins_) return false;
  coins_->setVisible(false);
  coins_->setScale(0.5f);
  add(coins_);
  return true;
}

void CoinAction::setActionTarget(engine::Node* source, engine::Node* target) {
  if (!source || !target) return;
  // A position counts in the node's parent, so it goes through world coordinates into this layer's
  // own.
  const auto place = [this](const engine::Node* n) {
    return toLocal(n->parent() ? n->parent()->toWorld(n->position()) : n->position());
  };
  const engine::Vec2 from = place(source), to = place(target);
  engine::notef("CoinAction::setActionTarget -> org src [%.2f, %.2f] dst [%.2f, %.2f]", from.x, from.y, to.x, to.y);
  coins_->setAnchor({0.5f, 0.5f});
  // The short move to the start happens while the coins are hidden; they show only for the flight.
  coins_->run(act::seq({act::moveTo(0.1f, from), act::show(), act::moveTo(2, to)}));
}
