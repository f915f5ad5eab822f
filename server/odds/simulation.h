#pragma once

// Plays a machine by itself and counts what it gives back. The figures depend on the seed, not on the threads.
#include "server/odds/evaluator.h"

namespace odds {

// A running mean with its standard error.
struct Mean {
  double count = 0, sum = 0, squares = 0;

  void add(double value) { count += 1, sum += value, squares += value * value; }
  void add(const Mean& other) { count += other.count, sum += other.sum, squares += other.squares; }
  double value() const { return count > 0 ? sum / count : 0; }
  double spread() const;
  double error() const;
};

// All amounts are total bets, summed over the spins.
struct Tally {
  struct Share {
    double bets = 0, times = 0;
  };
  Mean wins;  // of each paid spin with all that it brings; jackpots by what their chances promise
  Share lines, series, jackpots;
  std::vector<Share> mechanics;
  std::map<int, Mean> choices;             // what a series is worth with each
  std::vector<std::vector<double>> table;  // what each figure of the pay table has paid
  double hits = 0, luckyWins = 0, bigWins = 0, largest = 0;

  double payback() const { return wins.value(); }
  double byPayTable() const;  // the part of the payback that grows with the pays
};

struct Simulation {
  int64_t spins = 1000000;
  int64_t bet = 0;  // per line; 0: the lowest
  int line = 0;     // 0: the usual number
  int threads = 1;
  uint64_t seed = 1;
};

Tally simulate(const MachineFile& machine, const Simulation& how);

// The pay table in round figures that comes closest to the payback wanted, as the member of an odds file.
std::string tunedPays(const MachineFile& machine, const Tally& tally, double payback);

}  // namespace odds
