#pragma once

// What a machine keeps for its player from visit to visit. The answer to a change of bet tells it, and the first one
// comes on entering.
#include <functional>

#include "slot/core/features/number_list.h"

class SlotMachine;

// `tell` hears of it in the form of a spin's "freewheel". For `initTheme`.
void onKeptNumbers(SlotMachine& machine, std::function<void(const NumberList&)> tell);
