#include "slot/animated/multiplier_machine.h"

#include <algorithm>
#include <utility>

#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/pays/pay_line_node.h"
#include "slot/core/popups/after_close.h"
#include "ui/number_action.h"

namespace act = engine::act;

uint64_t MultiplierMachine::countPlainWin(float seconds, StepChain& chain) {
  constexpr float kBeforeWilds = 0.5f;
  const uint64_t plain = std::min(spin().getOriWinCoin(), getCurrentTotalWinCoin());
  const bool last = spin().isFreeSpin() && spin().getFreeIndex() == spin().getFreeSpin();
  sound.play(spec.sound.win);
  countPart(0, plain, seconds);
  chain.wait(seconds).call([this] {
    sound.stop(spec.sound.win);
    sound.play(spec.sound.winEnd);
  });
  chain.wait((last ? spec.count.restLast : spec.count.rest) + kBeforeWilds);
  return plain;
}

void MultiplierMachine::countPart(uint64_t from, uint64_t to, float seconds, engine::ActionPtr then) {
  getSlotScene()->runWinCoinAction(getPrevTotalWinCoin() + from, getPrevTotalWinCoin() + to, seconds);
  countFigure(from, to, seconds, std::move(then));
}

void MultiplierMachine::endParts() {
  countsAgain_ = isBigWin();
  if (countsAgain_) return LWFSlotMachine::displayWin();
  getSlotScene()->stopSpin();
  winCount.clearWinCoinLayer(0, spec.count.fade);
  displayWinPopup();
}

void MultiplierMachine::runOverLines(int cell, const std::string& key, engine::Node* layer) {
  RingSymbol* symbol = ringSymbol(cell);
  if (!symbol) return;
  if (layer && payLineNode()) layer->placeAbove(payLineNode()->parent());
  const SlotModel& model = *SlotModel::getInstance();
  symbol->setAniLayer(layer);
  ringReel(model.getReelIndex(cell))->runAnimation(model.getRowIndex(cell), key, false);
  symbol->setAniLayer(reelAniLayer());
}

void MultiplierMachine::runWinCoinAction(float seconds) {
  LWFSlotMachine::runWinCoinAction(seconds);
  if (std::exchange(countsAgain_, false) && spin().isFreeSpin())  // the sum of the series does not fall back
    getSlotScene()->runWinCoinAction(getTotalWinCoin(), getTotalWinCoin(), 0);
  if (!spin().getFreeSpinLastDisplay() && !isBigWin()) countFigure(0, getCurrentTotalWinCoin(), seconds);
}

void MultiplierMachine::countFigure(uint64_t from, uint64_t to, float seconds, engine::ActionPtr then) {
  engine::Label* figure = winCount.showFigure();
  if (!figure) return;
  figure->stopActions();
  figure->run(act::seq({NumberAction::create(from, to, seconds), std::move(then)}));
}

void MultiplierMachine::afterCloseLayout(int kind) {
  LWFSlotMachine::afterCloseLayout(kind);
  shareClosedPopup(*this, kind);
}
