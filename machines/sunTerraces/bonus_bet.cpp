// The three buttons that multiply the line bet, and the one that shows and hides them.
#include "engine/core/log.h"
#include "machines/sunTerraces/theme.h"
#include "model/game_user.h"
#include "session/request_manager.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/room/slot_scene.h"

namespace {

constexpr int kBets[] = {1, 2, 4}, kFirstBet = 4;

engine::Widget* betButton(const SlotMachine& machine, int multiplier) {
  return dynamic_cast<engine::Widget*>(machine.part(numbered("bonusBetLayer/%dxbetBtn", multiplier)));
}

void setBet(int multiplier) {
  SlotModel& model = *SlotModel::getInstance();
  model.setPayLines(multiplier);
  model.setCurrentPayLines(multiplier);
  model.setBetMultiplier(multiplier);
}

}  // namespace

bool VodAveri::initBonusLayer() {
  auto* toggle = dynamic_cast<engine::Widget*>(part("bonusBetBtn"));
  if (!toggle) {
    engine::logf("VodAveri::initBonusLayer -> Not Found Bonus Bet Button");
    return false;
  }
  if (!part("bonusBetLayer")) {
    engine::logf("VodAveri::initBonusLayer -> Not Found Bonus Bet Layer");
    return false;
  }
  toggle->onClick([this](engine::Widget*) { onTouchBonusBet(); });
  for (const int multiplier : kBets) {
    engine::Widget* button = betButton(*this, multiplier);
    if (!button) return false;
    button->onTouch([this, multiplier](engine::Widget*, engine::Touch touch) {
      if (touch == engine::Touch::Ended) onTouchBonusBetChange(multiplier);
      // Letting go takes a button's highlight away, also that of the chosen one.
      if (touch == engine::Touch::Ended || touch == engine::Touch::Cancelled) showBet();
    });
  }
  setBet(kFirstBet);
  engine::notef("VodAveri::onTouchBonusBetChange -> bet: 4x");
  showBet();
  return true;
}

void VodAveri::onTouchBonusBet() {
  engine::Node* layer = part("bonusBetLayer");
  if (!spinActive()) layer->setVisible(!layer->visible());
}

void VodAveri::onTouchBonusBetChange(int multiplier) {
  // A spin that has been asked for must be shown with the bet that it is charged.
  const auto* room = dynamic_cast<const SlotScene*>(getSlotScene());
  if (spinActive() || (room && !room->isNonRequest()) || !GameUser::getInstance()->isValid()) return;
  SlotModel& model = *SlotModel::getInstance();
  const int before = model.getCurrentPayLines();
  setBet(multiplier);
  if (!RequestManager::getInstance()->requestBetChange(model.getKind(), model.getCurrentLineBet(), multiplier,
                                                       multiplier))
    setBet(before);
  getSlotScene()->setBetText();
  engine::notef("VodAveri::onTouchBonusBetChange -> bet: %s", betButton(*this, multiplier)->name().c_str());
}

// Follows every bet that the server accepts; entering anew has put the lines back to four.
bool VodAveri::updateProgressive() {
  showBet();
  return SlotMachine::updateProgressive();
}

bool VodAveri::lowerOwnBet(uint64_t coins) {
  const auto line = static_cast<uint64_t>(SlotModel::getInstance()->getCurrentLineBet());
  for (const int multiplier : {2, 1}) {
    if (multiplier >= SlotModel::getInstance()->getCurrentPayLines() || multiplier * line > coins) continue;
    setBet(multiplier);
    showBet();
    return true;
  }
  return false;
}

void VodAveri::showBet() {
  const int chosen = SlotModel::getInstance()->getCurrentPayLines();
  for (const int multiplier : kBets)
    if (engine::Widget* button = betButton(*this, multiplier)) button->setHighlighted(multiplier == chosen);
  engine::setText(part("betText"), numbered("%dX", chosen));
}
