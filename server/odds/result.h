#pragma once

// One result of a machine as the game shows it: symbols, pays and whatever the theme adds. Balance, level and the names
// that the two channels use for the same thing are put on later, by whoever sends it.
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace odds {

struct Pay {
  int line = 0;                          // index of the pay line, or negative for pays off the lines
  uint64_t cells = 0;                    // bit i: cell i = row * reels + reel
  int64_t pay = 0;                       // coins
  int64_t before = 0;                    // coins before multipliers
  std::map<std::string, int64_t> extra;  // "multiply", "freegame", "bucks" ...
};

struct Result {
  std::vector<int64_t> symbols;  // reels * rows ids, row by row
  std::vector<Pay> pays;
  int freeSpins = 0, freeIndex = 0;          // of the series; index 0 is the paid spin
  int respin = 0;                            // above 0: one more result follows without a charge
  std::map<std::string, std::string> extra;  // further members of the answer, each value as JSON text: "freewheel" ...
  std::vector<int64_t> jackpots;             // values to show after this result, in the order of the machine file
  int64_t win = 0;                           // coins that the balance gains: all pays and what `extra` pays beside them

  int64_t paid() const {
    int64_t sum = 0;
    for (const Pay& p : pays) sum += p.pay;
    return sum;
  }
};

}  // namespace odds
