#include "slot/core/shared_win.h"

#include "engine/action.h"
#include "ui/number_action.h"

namespace act = engine::act;

void countWin(const WinFigures& nodes, uint64_t coins) {
  const auto soon = [](engine::Node* node) { engine::run(node, act::seq({act::delay(1), act::show()})); };
  soon(nodes.multiplier);
  soon(nodes.close);
  soon(nodes.collect);
  nodes.coins->stopActions();
  nodes.coins->run(act::seq({act::delay(1), act::show(), NumberAction::create(0, coins, 1),
                             act::forever(act::seq({act::scaleTo(0.5f, 0.9f), act::scaleTo(0.5f, 1)}))}));
}

void playShow(engine::Node*) {}
