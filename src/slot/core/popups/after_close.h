#pragma once

// What machines do in `afterCloseLayout`, once a popup has gone.
#include "slot/core/machine/slot_machine.h"

// These tell friends only if the player has asked for it.
inline void shareWin(SlotMachine& machine) {
  if (machine.share.wanted()) machine.sendOpenGraph(-1);
}

inline void shareSeries(SlotMachine& machine) {
  constexpr int kSeriesStory = 3;
  if (machine.share.wanted() && machine.getTotalWinCoin() != 0) machine.sendOpenGraph(kSeriesStory);
}

// The win after a big win's or a jackpot's popup, the series after its summary.
inline void shareClosedPopup(SlotMachine& machine, int kind) {
  if (kind == Closed::BigWin || kind == Closed::Jackpot) shareWin(machine);
  if (kind == Closed::Summary) shareSeries(machine);
}
