#pragma once

// One result of a machine as the game shows it: symbols, pays and whatever the theme adds. Balance, level and the names
// that the two channels use for the same thing are put on later, by whoever sends it.
#include <bit>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace odds {

using Symbol = int64_t;  // its id in the model
using Symbols = std::vector<Symbol>;
using Numbers = std::vector<int64_t>;
using Cells = uint64_t;  // bit i: cell i = row * reels + reel

constexpr Cells cellBit(int cell) {
  return Cells{1} << cell;
}
constexpr int countOf(Cells cells) {
  return std::popcount(cells);
}
std::vector<int> listOf(Cells cells);  // ascending

struct Stake {
  int64_t bet = 0;  // per line
  int line = 0;
  int64_t charge() const { return bet * line; }
};

struct Pay {
  enum OffLine : int { Scatters = -1, Bonus = -2, SecondBonus = -3 };
  int line = 0;  // index of the pay line, or negative for pays off the lines
  Cells cells = 0;
  int64_t pay = 0;                         // coins
  int64_t before = 0;                      // coins before multipliers
  Symbol symbol = 0;                       // whose row of the pay table it is; 0 for all other pays
  int mechanic = -1;                       // which one added it
  int64_t jackpots = 0;                    // the part of `pay` that came out of jackpots
  bool hidden = false;                     // raises the balance, but is not listed in the answer
  std::map<std::string, int64_t> extra{};  // "multiply", "freegame", "bucks" ...
};

// What a mechanic did in one result, for other mechanics, for wishes and for the members of the answer.
struct Event {
  std::string_view name;
  int mechanic = -1;
  bool happened = true;  // false: it only tells how things stand
  Cells cells = 0;
  int64_t number = 0;  // what `name:number` wishes for: a tier, a count, a multiplier
  int64_t coins = 0;
  Numbers values{};  // one for each of `cells`, or one for each draw
  Numbers prizes{};  // the coins of each of `values`
};

struct Result {
  Symbols symbols;  // as they are sent: reels * rows ids, row by row
  Symbols turned;   // as the lines are read, when symbols turn into others after the stop; else empty
  std::vector<Pay> pays;
  std::vector<Event> events;
  int wonSpins = 0;                  // free spins that this result wins or adds
  int freeSpins = 0, freeIndex = 0;  // of the series; index 0 is the paid spin
  int respin = 0;                    // above 0: one more result follows without a charge
  int respins = 0;                   // which respin this is, 0 for the spin itself
  uint32_t jackpotsWon = 0;          // a bit for each tier
  int64_t win = 0;                   // coins that the balance gains

  Numbers meters;  // after this result
  Numbers plates;  // what the model's progressive texts show: jackpots, a won one still at its old value, then meters
  std::map<std::string, std::string> extra;  // further members of the answer, each value as JSON text: "freewheel" ...

  const Symbols& screen() const { return turned.empty() ? symbols : turned; }
  const Event* event(std::string_view name) const;     // also one that only tells how things stand
  const Event* happened(std::string_view name) const;  // null: it did not
  int64_t paid() const;
};

}  // namespace odds
