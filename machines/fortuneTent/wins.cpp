// Fortune Tent's count of a win, and the popup that opens with it and follows the counted amount.
#include "base/numbers.h"
#include "base/sound_manager.h"
#include "engine/anim/action.h"
#include "machines/fortuneTent/theme.h"
#include "slot/core/machine/clip.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "slot/core/pays/win_ratio.h"
#include "ui/number_action.h"

namespace act = engine::act;

namespace {

constexpr uint64_t kSuperFrom = 500, kMegaFrom = 1000;  // line bets
constexpr int kLoopFrames = 80, kBurstFrames = 120;
constexpr float kDrop = 207, kHold = 15;
constexpr char kCoins[] = "bigWin/coinText", kMultiple[] = "bigWin/mulText", kCaption[] = "bigWin/line_bet_x_title";

struct StageLook {
  const char *title, *file;
};
constexpr StageLook kStages[] = {{"bigWin/big_win_title", "/popup/BigWinNode.csb"},
                                 {"bigWin/super_win_title", "/popup/SuperWinNode.csb"},
                                 {"bigWin/mega_win_title", "/popup/MegaWinNode.csb"}};

uint64_t lineBets(uint64_t coins) {
  return winRatio(coins, SlotModel::getInstance()->getCurrentLineBet());
}

}  // namespace

bool DaduDovi::initTheme() {
  auto* close = dynamic_cast<engine::Widget*>(part("bigWin/closeBtn"));
  if (close) close->onClick([this](engine::Widget*) { onTouchBigWinLayerClose(); });
  return true;
}

// ---- the count ----

WinSounds DaduDovi::getWinSounds() const {
  const auto loop = [seconds = getCoinAnimationDuration()](const char* name) {
    return SoundRow{.name = name, .number = Number::Sequence, .first = 0, .last = 1, .gap = seconds, .loop = true};
  };
  if (isBigWin()) return {loop("count_coin"), loop("coin_flake")};
  if (SoundManager::getInstance()->isPlayingBGM()) return {loop("count_coin")};
  return {loop("count_coin"), {"win1"}, {"win2"}};
}

void DaduDovi::runWinCoinAction(float seconds) {
  SlotMachine::runWinCoinAction(seconds);
  if (!isBigWin()) return;
  const bool closing = spin().getFreeSpinLastDisplay();
  sound.playSound(closing ? "jackpot" : "bigwin");
  if (spin().getJackpot() != 0) return;
  displayBigWin();
  NumberAction* count = NumberAction::create(0, popupWin(), seconds);
  count->setActionCallback([this](unsigned long long value, bool) { bigWinCoinUpdate(value); });
  engine::stop(winCount.figure());
  engine::run(winCount.figure(), count);
}

void DaduDovi::forceStopCoinAction() {
  bigWin_.countCut = true;
  for (const char* fanfare : {"bigwin", "jackpot"}) sound.stopSound(fanfare);
  SlotMachine::forceStopCoinAction();
  endBigWinCoinAni();
}

// After the count. No vault and no offer is asked for: the popup is up already.
void DaduDovi::displayWinPopup() {
  const Step now = step();
  if (isCurrentSpinDataJackpot() && !SlotModel::getInstance()->getBonusGameJackpot()) return displayJackpot();
  if (!isBigWin() || bigWin_.gone) return void(now.done());
  if (spin().isFreeSpinMaster() && spin().getFreeSpinLastDisplay()) endFreeSpin();
  bigWin_.waiting = now;
  displayBigWin();
  endBigWinCoinAni();
}

// ---- the popup ----

void DaduDovi::displayBigWin() {
  if (std::exchange(bigWin_.opened, true)) return;
  popups.show(Popup::BigWin, [this] {
    bigWin_.gone = true;
    Step(bigWin_.waiting).done();
  });
}

void DaduDovi::popupEnters(Popup popup, const PopupSpec&, engine::Node& layer) {
  if (popup != Popup::BigWin) return;
  for (const char* path : {kCaption, kMultiple, "bigWin/overbig_action"}) engine::setVisible(part(path), false);
  engine::setText(part(kCoins), "$ 0");
  enterStage(Big);
  layer.setScale(0.5f);
  layer.setPosition(layer.position() + engine::Vec2{0, kDrop});
  layer.run(act::together({act::moveBy(0.7f, {0, -kDrop}), act::scaleTo(0.7f, 1)}));
  playClip(&layer, timeline("/popup/BoardFrameNode.csb", true, 0, kLoopFrames));
}

// Of the series on its closing display, else of this spin alone.
uint64_t DaduDovi::popupWin() const {
  return spin().getFreeSpinLastDisplay() ? getTotalWinCoin() : getCurrentTotalWinCoin();
}

void DaduDovi::bigWinCoinUpdate(uint64_t value) {
  if (!bigWin_.opened || bigWin_.gone || bigWin_.countCut || bigWin_.bigWinCountEnded) return;
  engine::setText(part(kCoins), getCurrencyString(value, "$ "));
  const uint64_t multiple = lineBets(value);
  const Stage stage = multiple >= kMegaFrom ? Mega : multiple >= kSuperFrom ? Super : Big;
  if (!bigWin_.winStagesShown[stage]) enterStage(stage);
  if (value >= popupWin()) endBigWinCoinAni();
}

void DaduDovi::enterStage(Stage stage) {
  bigWin_.winStagesShown[stage] = true;
  for (const Stage other : {Big, Super, Mega}) engine::setVisible(part(kStages[other].title), other == stage);
  playClip(part("bigWin"), timeline(kStages[stage].file, true, 0, kLoopFrames));
  if (stage == Big) return;
  sound.playSound("over_big");
  engine::Node* burst = part("bigWin/overbig_action");
  stopClip(burst);
  playClip(burst, timeline("/popup/overbig/OverbigActionNode.csb", false, 0, kBurstFrames));
}

void DaduDovi::endBigWinCoinAni() {
  if (!popups.shown(Popup::BigWin) || std::exchange(bigWin_.bigWinCountEnded, true)) return;
  const uint64_t total = popupWin(), multiple = lineBets(total);
  if (engine::Node* coins = part(kCoins)) coins->setPosition({445, 224});
  engine::setText(part(kCoins), getCurrencyString(total));
  engine::setText(part(kMultiple), std::to_string(multiple));
  for (const char* path : {kCaption, kMultiple}) engine::setVisible(part(path), true);
  if (multiple >= kMegaFrom && !bigWin_.winStagesShown[Mega])
    enterStage(Mega);
  else if (multiple >= kSuperFrom && !bigWin_.winStagesShown[Super])
    enterStage(Super);
  later(part("bigWin"), kHold, [this] { popups.closeFor(Step::Count); });
}

void DaduDovi::onTouchBigWinLayerClose() {
  if (std::exchange(bigWin_.bigWinClosedByTouch, true)) return;
  bigWin_.bigWinCountEnded = true;
  forceStopCoinAction();
  popups.closeFor(Step::Count);
}
