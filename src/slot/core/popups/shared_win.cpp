#include "slot/core/popups/shared_win.h"

#include "base/numbers.h"
#include "engine/anim/action.h"
#include "engine/scenefile/scenefile.h"
#include "ui/number_action.h"

namespace act = engine::act;

void comeIn(engine::Node* node) {
  engine::run(node, act::seq({act::hide(), act::scaleTo(0, 0.5f), act::delay(1), act::show(),
                              act::ease(engine::Curve::BackOut, act::scaleTo(0.25f, 1))}));
}

void countWin(const WinFigures& nodes, uint64_t coins) {
  comeIn(nodes.multiplier);
  comeIn(nodes.close);
  comeIn(nodes.collect);
  nodes.coins->stopActions();
  // The figure ends with a beat and then breathes.
  nodes.coins->run(act::seq({act::delay(1), act::show(), NumberAction::create(0, coins, 1), act::scaleTo(0.08f, 1.18f),
                             act::ease(engine::Curve::BackOut, act::scaleTo(0.3f, 1)),
                             act::forever(act::seq({act::scaleTo(0.5f, 0.9f), act::scaleTo(0.5f, 1)}))}));
}

void playShow(engine::Node* holder) {
  engine::Timeline* show = engine::Timeline::create("common/popup/WinShow.csb");
  if (!show) return;
  holder->run(show);
  show->onLast([show] {
    show->onLast(nullptr);
    show->playRange("loop", true);
  });
  show->playRange("open", false);
}
