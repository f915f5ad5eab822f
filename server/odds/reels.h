#pragma once

// Stops reels and reads what they show: lines, wilds, scatters. One screen at a time, without a memory.
#include "server/odds/evaluator.h"
#include "server/odds/rules.h"

namespace odds {

// 0 to end - 1, all alike.
inline uint64_t below(Random& random, uint64_t end) {
  return static_cast<uint64_t>(static_cast<unsigned __int128>(random()) * end >> 64);
}

void stopReel(const MachineFile& machine, const Symbols& strip, int reel, size_t stop, Symbols& screen);

// Both add pays to the result; scatters also win its free spins.
void readLines(const MachineFile& machine, const Stake& stake, Result& result);
void readScatters(const MachineFile& machine, const Stake& stake, Result& result);

Result judge(const MachineFile& machine, const Stake& stake, Symbols symbols);  // as a paid spin, without mechanics
Cells scattersOn(const MachineFile& machine, const Symbols& screen);

// What a spin on these strips is worth on average without any mechanic, worked out over all stops.
struct Worth {
  double bets = 0, freeSpins = 0;
};
std::optional<Worth> exactWorth(const MachineFile& machine, const Strips& strips);  // none: a line meets a reel twice

}  // namespace odds
