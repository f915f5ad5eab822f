// How Fortune Tent counts a win.
#include "base/sound_manager.h"
#include "machines/fortuneTent/theme.h"
#include "slot/core/model/slot_model.h"
#include "slot/core/model/slot_spin_data.h"
#include "ui/number_action.h"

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
  NumberAction* count = NumberAction::create(0, bigWin_.amount(), seconds);
  count->setActionCallback([this](unsigned long long value, bool) { bigWin_.bigWinCoinUpdate(value); });
  engine::stop(winCount.figure());
  engine::run(winCount.figure(), count);
}

void DaduDovi::forceStopCoinAction() {
  bigWin_.cutCount();
  for (const char* fanfare : {"bigwin", "jackpot"}) sound.stopSound(fanfare);
  if (spin().getFreeSpinLastDisplay()) {  // the sum has been read on the popup before: its figure fades at once
    winCount.settle();
    winCount.clearWinCoinLayer(0, spec.count.cutFade);
  }
  SlotMachine::forceStopCoinAction();
  bigWin_.endBigWinCoinAni();
}

// After the count. No vault and no offer is asked for: the popup is up already.
void DaduDovi::displayWinPopup() {
  const Step now = step();
  if (isCurrentSpinDataJackpot() && !SlotModel::getInstance()->getBonusGameJackpot()) return displayJackpot();
  if (!isBigWin() || bigWin_.gone()) return void(now.done());
  if (spin().isFreeSpinMaster() && spin().getFreeSpinLastDisplay()) endFreeSpin();
  bigWin_.hold(now);
}

void DaduDovi::popupEnters(Popup popup, const PopupSpec&, engine::Node& layer) {
  if (popup == Popup::BigWin) bigWin_.enter(layer);
}
