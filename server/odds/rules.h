#pragma once

// The inner side of a machine file: what decides symbols and pays.
#include <algorithm>
#include <array>

#include "server/odds/machine_file.h"
#include "server/odds/result.h"

namespace odds {

class Mechanic;
using Strips = std::vector<Symbols>;  // one for each reel

// Factors or numbers for one, two, three ... of something; the last one also holds for more.
inline int64_t forCount(const Numbers& list, int count) {
  return list.empty() || count < 1 ? 0 : list[std::min(list.size(), static_cast<size_t>(count)) - 1];
}

struct MachineFile::Rules {
  using Rows = uint64_t;  // bit i: row i of `table`

  struct Row {
    Symbol symbol = 0;  // 0: a mix of symbols
    Numbers pay;        // times the line bet
  };
  struct Face {
    Symbol id = -1;
    Rows rows = 0;  // that it counts for
    bool wild = false, scatter = false, bonus = false;
  };

  std::vector<Row> table;
  Rows paysOne = 0, paysTwo = 0;  // rows that pay for so short a run
  Symbols symbols;                // all that are known
  Symbol flags = 0;               // bits that mechanics may add to an id that is sent
  Strips strips, freeStrips;
  Numbers rowOrder;              // how far below the stop each row lies on the strip
  Cells window = 0;              // the cells that play
  std::vector<Cells> reelCells;  // the same, reel by reel

  Numbers scatterPay;                // times the charge
  Numbers scatterFree, scatterMore;  // free spins of a paid spin; those that a free spin adds
  int scatterLine = -1;              // where the pay of the scatters is told
  int freeTimes = 1;                 // multiplies the line pays of free spins
  bool scattersInRespins = false;
  bool announcesFreeSpins = false;

  size_t plates = 0;
  Numbers platePlaces;  // in the list "freewheel" of every result, one per plate but the last
  std::vector<std::shared_ptr<const Mechanic>> mechanics;

  static constexpr size_t kMaxSymbols = 100, kMaxMechanics = 12;

  // An unknown symbol has a face without an id that counts for nothing.
  const Face& face(Symbol id) const { return faces_[placeOf(id)]; }
  Face& know(Symbol id);

 private:
  uint8_t placeOf(Symbol id) const {
    auto place = static_cast<uint8_t>(static_cast<uint64_t>(id) * 0x9e3779b97f4a7c15 >> 56);
    while (faces_[place].id != id && faces_[place].id >= 0) ++place;
    return place;
  }
  std::array<Face, 256> faces_;  // a hash table: every cell of every spin is looked up
};

}  // namespace odds
