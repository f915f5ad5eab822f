#pragma once

// The best hold of a deal, exactly. One pass over all hands of the deck gives, for every set of up to four cards, the
// summed pay of the hands that contain it. The pay of a hold is that sum less the hands that contain a discarded card
// (inclusion and exclusion), so a deal costs 32 look-ups instead of 2.6 million draws.
#include <array>
#include <cstdint>
#include <vector>

#include "server/poker/game.h"

namespace poker {

class Advisor {
 public:
  Advisor(Game game, int credits);

  struct Advice {
    int hold = 0;      // bit 0 is the first card
    double value = 0;  // expected pay per credit
  };
  Advice advise(const Hand& dealt) const;
  double perfectReturn() const;  // per credit, over all deals

 private:
  Advice adviseSorted(const Hand& dealt) const;

  Game game_;
  int credits_;
  std::array<std::vector<int32_t>, kHandSize> sums_;  // by the size of a set, then by its number
};

// Prints each game's return under the best holds at five credits.
void printReturns(const std::vector<Game>& games);

}  // namespace poker
