#pragma once

// What a popup has brought goes to the counters of the scene below it: coins and gems fly along the top bar while the
// number grows. Where nothing can fly the new balance simply stands there.
#include <cstdint>

#include "model/balance.h"

void collectCoins(const Balance::Held& prize);  // held back since its answer came
void collectGems(const Balance::Held& prize);
void collectCoins(uint64_t total);  // at once; `total`: the answer's own
void collectGems(uint64_t total);
