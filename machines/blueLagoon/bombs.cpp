// Blue Lagoon after its reels have stopped: pay lines, and the bombs that multiply the win.
#include <algorithm>
#include <map>

#include "base/lwf_wrapper.h"
#include "machines/blueLagoon/theme.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/pays/first_pay.h"
#include "slot/core/pays/pay_line_node.h"

namespace act = engine::act;

namespace {

constexpr engine::Color kWhite{255, 255, 255, 255};

int factorOf(int id) {  // 0: no multiplying wild
  static const std::map<int, int> kFactors = {{2048, 2}, {4096, 3}, {8192, 4}, {16384, 10}};
  return kFactors.contains(id) ? kFactors.at(id) : 0;
}

bool crosses(const PayData& pay, int cell) {
  return std::ranges::count(pay.getPayPosition(), cell) > 0;
}

// Lines are white, or of the palette's first colour where a wild multiplies them.
engine::Color lineColor(PayLineNode& lines, bool multiplied) {
  lines.setGlobalPayLineColor(kWhite, !multiplied);
  const engine::Color color = lines.getPayLineColor(0);
  lines.setGlobalPayLineColor(kWhite, true);
  return color;
}

}  // namespace

// ---- pays ----

void RudoDevezuz::fadeShadow(bool on) {
  engine::run(part("shadowLayer"), on ? act::fadeIn(0.1f) : act::fadeOut(0.1f));
}

void RudoDevezuz::displayPayLine() {
  if (isHideFreeSpinLast() || spin().getPayCount() == 0) return MultiplierMachine::displayPayLine();
  payCycle.stopPayLine();
  fadeShadow(true);
  for (const PayData* pay : spin().getPays())
    for (const int cell : pay->getPayPosition())
      if (ReelView* reel = getReelView(cell % kReels)) reel->runAnimation(cell / kReels, When::Paid);
  if (payLineNode()) payLineNode()->setGlobalPayLineColor(kWhite, true);
  const bool allDrawn = payCycle.showAll();
  const int from = firstOffLinePay(spin());
  if (!multiWildList_.empty())
    payCycle.showEach(getCoinAnimationDuration() + 2, spec.pays.every, from);
  else if (spin().getPayCount() > 1)
    payCycle.showEach(allDrawn ? spec.pays.firstAll : spec.pays.first, spec.pays.every, from);
  endStepAfter(0.1f);
}

bool RudoDevezuz::showPayLine(int index, bool show) {
  const PayData* pay = spin().getPayDataFromIndex(index);
  if (PayLineNode* lines = payLineNode(); lines && pay) {
    const auto multiplies = [this](int cell) { return factorOf(spin().getSymbol(cell % kReels, cell / kReels)) > 0; };
    lines->setGlobalPayLineColor(lineColor(*lines, std::ranges::any_of(pay->getPayPosition(), multiplies)), true);
  }
  return MultiplierMachine::showPayLine(index, show);
}

// ---- bombs ----

void RudoDevezuz::checkMultiWild() {
  constexpr int kMiddle = 2;
  for (int row = 0; row < SlotModel::getInstance()->getRowCount(); ++row) {
    const Bomb bomb{row * kReels + kMiddle, factorOf(spin().getSymbol(kMiddle, row))};
    const auto paid = [&bomb](const PayData* pay) { return crosses(*pay, bomb.cell); };
    if (bomb.factor > 0 && std::ranges::any_of(spin().getPays(), paid)) multiWildList_.push_back(bomb);
  }
}

void RudoDevezuz::displayWin() {
  constexpr float kPlainCount = 0.875f, kBlast = 0.04375f, kJump = 0.2625f;
  if (multiWildList_.empty()) return MultiplierMachine::displayWin();
  StepChain chain(*this);
  const uint64_t plain = countPlainWin(kPlainCount, chain);
  chain.call([this] { playMultiWildBomb(); }).wait(kBlast).call([this, plain] {
    const float large = winCount.swollen(1.3f, getCurrentTotalWinCoin());
    countPart(plain, getCurrentTotalWinCoin(), kJump,
              act::seq({act::ease(engine::Curve::BounceIn, act::scaleTo(0.15f, large)),
                        act::scaleTo(0.1f, winTextScale_), act::scaleTo(0.15f, large)}));
  });
  chain.wait(kJump + (multiWildList_.back().factor == 3 ? 1.3f : 0.8f));
  chain.start([this, now = step()] {
    if (now.valid()) stopMultiWildBomb();
  });
}

void RudoDevezuz::playMultiWildBomb() {
  std::vector<int> multiplied;
  for (const Bomb& bomb : multiWildList_) {
    for (const PayData* pay : spin().getPays())
      if (crosses(*pay, bomb.cell)) multiplied.push_back(pay->getLine());
    runOverLines(bomb.cell, "bomb", part("burstLayer"));
    playSound({numbered("payline_wild_%dx", bomb.factor)});
  }
  if (PayLineNode* lines = payLineNode()) {
    lines->clearLines();
    lines->displayHitAllPayLine(multiplied, lineColor(*lines, true));
  }
  runMovie("multi_bomb", "step_0", part("bombLayer"));
  if (LWFWrapper* blast = getMovie("multi_bomb")) {
    blast->setY(blast->position().y - 250);
    blast->fadeMovie(false, 1.5f);
  }
}

void RudoDevezuz::stopMultiWildBomb() {
  const int factor = std::exchange(multiWildList_, {}).back().factor;
  if (isBigWin()) {
    sound.stopSound(numbered("payline_wild_%dx", factor));
    if (winCount.figure()) winCount.figure()->setScale(winTextScale_);
  }
  endParts();
}
