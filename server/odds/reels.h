#pragma once

// Stops reels and reads what they show: lines, wilds, scatters. One screen at a time, without a memory.
#include "server/odds/evaluator.h"

namespace odds {

struct Stake {
  int64_t bet = 0;  // per line
  int line = 0;
  int64_t charge() const { return bet * line; }
};

// Free spins roll on strips of their own where the machine has some. `Result::freeSpins` is what this screen wins.
enum class Reels { Paid, Free };

Result draw(const MachineFile& machine, const Stake& stake, Reels reels, Random& random);
// With reel i stopped at symbol stops[i] of its strip, in the top row.
Result stopAt(const MachineFile& machine, const Stake& stake, Reels reels, const std::vector<size_t>& stops);
Result judge(const MachineFile& machine, const Stake& stake, std::vector<int64_t> symbols);

uint64_t scattersOn(const MachineFile& machine, const std::vector<int64_t>& symbols);  // their cells
uint64_t below(Random& random, uint64_t end);                                          // 0 to end - 1, all alike

}  // namespace odds
