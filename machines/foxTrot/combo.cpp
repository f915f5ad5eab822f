// What lasts from spin to spin: frozen wilds and the combo, and the warning before a change of bet ends them.
// "freewheel" has a mark for each cell, then the combo number and one entry more.
#include <algorithm>

#include "base/numbers.h"
#include "machines/foxTrot/theme.h"
#include "slot/core/features/kept_numbers.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

namespace {

constexpr int kReels = 5, kRows = 3;
constexpr int kHighestCombo = 99;  // what the counter has room for
constexpr float kComboStep = 0.2f;
constexpr char kComboText[] = "comboCntLayer/countText";

}  // namespace

void ZazedAdizu::onSpinStart(SlotSpinData& spin) {
  if (!spin.getFreeSpinLastDisplay()) displayWildFreezing();
}

void ZazedAdizu::afterReels(SlotSpinData& spin, StepChain& chain) {
  if (spin.getFreeSpinLastDisplay()) return;
  for (int reel = 0; reel < kReels; ++reel) clearNode(numbered("reel%d_ani", reel));
  takeKept(spin.numbers("freewheel"));
  if (comboCount == 0)
    shownComboCount = 0;
  else if (!spin.isFreeSpin())
    displayComboCount(chain);
}

void ZazedAdizu::takeKept(const NumberList& wheel) {
  frozenWildCells.clear();
  const int cells = wheel.size() - 2;
  for (int cell = 0; cell < std::min(cells, kReels * kRows); ++cell)
    if (wheel.at(cell) >= 1) frozenWildCells.push_back(cell);
  if (cells >= 0) comboCount = static_cast<int>(std::clamp<long long>(wheel.at(cells), 0, kHighestCombo));
}

// On entering, and at each bet: the server keeps both as long as no other bet is played.
void ZazedAdizu::rememberKept() {
  onKeptNumbers(*this, [this](const NumberList& wheel) {
    takeKept(wheel);
    shownComboCount = comboCount;
    engine::setText(part(kComboText), std::to_string(comboCount));
  });
}

void ZazedAdizu::displayWildFreezing() {
  engine::Animation* freezing = engine::animations().get("WTIconWildFreezing");
  if (!freezing) return;
  for (const int cell : frozenWildCells) {
    engine::Node* overlay = part(numbered("reel%d_ani", cell % kReels));
    const auto height = static_cast<float>(static_cast<int>(overlay->size().h / kRows));
    engine::Sprite* ice = engine::Sprite::create(freezing->frames().front().get());
    ice->setPosition({overlay->size().w / 2, static_cast<float>(kRows - 1 - cell / kReels) * height + height / 2});
    overlay->add(ice);
    overlay->setVisible(true);
    ice->run(act::animate(freezing));
    sound.playSound("wild_freezing");
  }
}

// ---- the combo ----

// The first number of a run is only noted. On coming back to the room it may be a high one, and bring a prize.
void ZazedAdizu::displayComboCount(StepChain& chain) {
  const int shown = std::exchange(shownComboCount, comboCount);
  if (shown == 0 || comboCount <= shown)
    engine::setText(part(kComboText), std::to_string(comboCount));
  else
    countUp(shown, chain);
  displayComboCong(chain);
}

void ZazedAdizu::countUp(int shown, StepChain& chain) {
  part("comboCntLayer")->setVisible(true);
  sound.playSoundSequence2("combo", shown + 1, comboCount, kComboStep);
  for (int count = shown + 1; count <= comboCount; ++count) {
    chain.call([this, count] {
      engine::setText(part(kComboText), std::to_string(count));
      part(kComboText)->run(act::seq({act::scaleTo(kComboStep / 2, 1.2f), act::scaleTo(kComboStep / 2, 1)}));
    });
    chain.wait(kComboStep);
  }
  chain.wait(1).call([this] { part("comboCntLayer")->setVisible(false); });
}

void ZazedAdizu::displayComboCong(StepChain& chain) {
  const PayData* prize = spin().getPayData(kComboLine);
  if (!prize) return;
  engine::setText(part("comboCongLayer/countText"), std::to_string(prize->getBucks()));
  engine::setText(part("comboCongLayer/coinText"), getCurrencyString(prize->getPay(), "$ "));
  chain.popup({.sound = {"popup"}, .enter = fade(0), .dim = false, .hold = 30, .fadeOut = 0, .buttons = {"closeBtn"}},
              part("comboCongLayer"));
}

// ---- the warning ----

bool ZazedAdizu::initChangeBetWaringLayer() {
  auto* yes = part("changeBetLayer")->child<engine::Widget>("yesBtn");
  auto* no = part("changeBetLayer")->child<engine::Widget>("noBtn");
  if (!yes || !no) return false;
  yes->onClick([this](engine::Widget*) { onClickChangeBetYes(); });
  no->onClick([this](engine::Widget*) { closeChangeBetLayer(); });
  getSlotScene()->setChangeBetCallback([this](int direction) { return changeBetCallback(direction); });
  return true;
}

bool ZazedAdizu::changeBetCallback(int direction) {
  if (comboCount <= 0) return true;
  pendingBetDirection = direction;
  part("changeBetLayer")->setVisible(true);  // its dark panel takes all touches
  getSlotScene()->setButtonSpinEnable(false);
  return false;
}

void ZazedAdizu::onClickChangeBetYes() {
  closeChangeBetLayer();
  if (!getSlotScene()->requestChangeBet(pendingBetDirection)) return;  // there is no such bet: the combo goes on
  comboCount = 0;
  frozenWildCells.clear();
}

void ZazedAdizu::closeChangeBetLayer() {
  part("changeBetLayer")->setVisible(false);
  getSlotScene()->setButtonSpinEnable(true);
}
