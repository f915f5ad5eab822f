#pragma once

// What a popup has brought goes to the counters of the scene below it: coins and gems fly along the top bar while the
// number grows. Where nothing can fly the new balance simply stands there.
#include <cstdint>

// Raised by whatever has credited coins. The result of a spin on show was reckoned without them.
inline constexpr char kCoinsCollected[] = "CoinsCollected";

void collectCoins(uint64_t balance, uint64_t gain);  // after the gain; nothing flies for a gain of 0
void collectGems(uint64_t balance, uint64_t gain);
void collectMoreCoins(int64_t gain);  // on top of what the player's record holds
