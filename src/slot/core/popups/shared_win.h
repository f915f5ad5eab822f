#pragma once

// What the shared win popup and the shared jackpot popup do alike.
#include <cstdint>

#include "engine/widgets/widgets.h"

constexpr char kTitleAtlas[] = "common/popup/spine.atlas";

struct WinFigures {
  engine::Label *coins = nullptr, *multiplier = nullptr;
  engine::Button *close = nullptr, *collect = nullptr;
};
void comeIn(engine::Node* node);  // hidden for a second
// After a second the figure counts up, then breathes; the buttons come with it.
void countWin(const WinFigures& nodes, uint64_t coins);
// The light behind the title: the timeline of the popup's file, "open" once, then "loop".
void playShow(engine::Node* holder);
