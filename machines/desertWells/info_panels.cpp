#include "machines/desertWells/info_panels.h"

#include "engine/anim/action.h"
#include "slot/core/machine/slot_machine.h"

namespace act = engine::act;

namespace {

constexpr char kTimer[] = "displayChange", kMark[] = "scatterDisplayLayer/imgScatter%d";
constexpr float kTurn = 5, kBlink = 0.26f;  // seconds
constexpr int kMarks = 3;

}  // namespace

void WellInfoPanels::reset() {
  show(false, true);
  setDisplayChange(true);
}

void WellInfoPanels::hide() {
  show(false, false);
  setDisplayChange(false);
}

void WellInfoPanels::setWildDisplay() {
  show(true, false);
  setDisplayChange(false);
}

void WellInfoPanels::setScatterDisplay(int mark) {
  show(false, true);
  setDisplayChange(false);
  engine::setVisible(machine_.part(numbered(kMark, mark)), true);
}

void WellInfoPanels::displayaScatter(bool blink) {
  for (int i = 1; i <= kMarks; ++i) {
    engine::Node* mark = machine_.part(numbered(kMark, i));
    engine::stop(mark);
    if (blink)
      engine::run(mark, act::repeat(act::seq({act::show(), act::delay(kBlink), act::hide(), act::delay(kBlink)}), 3));
  }
}

void WellInfoPanels::endSpin() {
  for (int i = 1; i <= kMarks; ++i) engine::setVisible(machine_.part(numbered(kMark, i)), false);
  setDisplayChange(wild_ || scatter_);
}

void WellInfoPanels::show(bool wild, bool scatter) {
  engine::setVisible(machine_.part("wildDisplayLayer"), wild_ = wild);
  engine::setVisible(machine_.part("scatterDisplayLayer"), scatter_ = scatter);
}

void WellInfoPanels::setDisplayChange(bool on) {
  engine::Timers& timers = machine_.timers();
  if (!on)
    timers.cancel(kTimer);
  else if (!timers.has(kTimer))
    timers.every(kTimer, kTurn, [this](float) { show(scatter_, !scatter_); });
}
