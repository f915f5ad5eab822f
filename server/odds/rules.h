#pragma once

// The inner side of a machine file: what decides symbols and pays. Only the evaluator looks at it.
#include "base/json.h"
#include "server/odds/machine_file.h"

namespace odds {

// Factors or numbers for one, two, three ... of something; the last one also holds for more.
template <class Number>
Number forCount(const std::vector<Number>& list, int count) {
  if (list.empty() || count < 1) return 0;
  return list[std::min(list.size(), static_cast<size_t>(count)) - 1];
}

struct MachineFile::Rules {
  struct Symbol {
    int64_t id = 0;
    std::vector<int64_t> pay;  // times the line bet
    bool wild = false, scatter = false, bonus = false;
    bool endsRun() const { return !wild && (scatter || bonus); }
  };
  using Strip = std::vector<uint8_t>;  // places in `symbols`

  struct Chance {  // a script that comes by itself, once in so many spins or in so many coins of charge
    std::string script;
    int64_t spins = 0, coins = 0;
  };

  std::vector<Symbol> symbols;  // all that reels and scripts know; the first one is nothing at all
  std::vector<Strip> strips, freeStrips;
  int firstRow = 0, lastRow = 0;  // the rows that pay

  std::vector<int64_t> scatterPay;  // times the charge
  std::vector<int> scatterFree;     // free spins
  int scatterLine = -1;             // where the pay of the scatters is told

  std::vector<Chance> random;
  std::vector<int> jackpotPlaces;  // in the list "freewheel" of every result, one per jackpot but the last
  bool announcesFreeSpins = false;
  jsonw::Document file;  // the server's file: "scripts", "choices"

  uint8_t place(int64_t id) const {
    for (size_t i = 1; i < symbols.size(); ++i) {
      if (symbols[i].id == id) return static_cast<uint8_t>(i);
    }
    return 0;
  }
};

}  // namespace odds
