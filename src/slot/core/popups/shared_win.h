#pragma once

// What the shared win popup and the shared jackpot popup do alike.
#include <cstdint>
#include <string>

#include "engine/widgets/widgets.h"

constexpr char kTitleAtlas[] = "common/popup/spine.atlas";

struct WinFigures {
  engine::Label *coins = nullptr, *multiplier = nullptr;
  engine::Button *close = nullptr, *collect = nullptr;
};
void comeIn(engine::Node* node);  // hidden for a second
// After a second the figure counts up, then breathes; the buttons come with it.
void countWin(const WinFigures& nodes, uint64_t coins);
// The machine's own board takes the place of the common ornaments. The word stands in the holder's child "spine";
// false: the machine has no such picture.
void dressHolder(engine::Node* holder);
bool showMachineWord(engine::Node* holder, const std::string& word);
// The light behind the title: the timeline of the popup's file, "open" once, then "loop".
void playShow(engine::Node* holder);
