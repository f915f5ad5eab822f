#pragma once

// A win measured by the bet, and how long it is counted up.
#include <cstdint>

constexpr uint64_t winRatio(uint64_t win, uint64_t bet) {  // 0 for a bet of 0
  return bet == 0 ? 0 : win / bet;
}

// Bigger wins take longer, in tiers: from 10, 30 and 50 total bets and from 20,000 line bets on. `least` is the floor
// in seconds; 0 for no win.
float countUpSeconds(uint64_t win, uint64_t totalBet, uint64_t lineBet, float least = 0.3f);
// The sum of a free-spin series that is shown inside its last spin: only the two upper tiers count.
float shortCountUpSeconds(uint64_t win, uint64_t totalBet, uint64_t lineBet, float least = 0.3f);
