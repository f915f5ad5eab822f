#pragma once

// What picks, wheels, counts and value symbols hand out: the list "prizes" of a mechanic.
#include "server/odds/mechanic.h"

namespace odds {

struct Prize {
  Prize() = default;
  explicit Prize(const Figures& f);

  double bets = 0;       // total bets
  int64_t lineBets = 0;  // on top of them
  int jackpot = -1;      // a tier
  int64_t spins = 0;
  int64_t times = 1;        // multiplies the line pays of this result
  int64_t seriesTimes = 0;  // the new multiplier of the series
  int64_t again = 0;        // more draws
  int64_t count = 0;        // of symbols that win it
  int64_t value = 0;        // how the answer names it
  std::optional<int64_t> bucks;
  std::optional<int64_t> line;  // a pay of its own there

  int64_t coins(const Stake& stake) const;  // without the jackpot
};

class Prizes {
 public:
  explicit Prizes(const Figures& f, std::string_view name = "prizes");

  // By weight: gives the place in `all`.
  size_t draw(Turn& t, const Numbers& among) const;
  size_t draw(Turn& t) const { return draw(t, weights); }
  // Hands it out, and adds its value and coins to the event. Coins of one result join in one pay.
  void give(Turn& t, const Prize& prize, Event& event) const;

  std::vector<Prize> all;
  Numbers weights;

 private:
  int line_;
  bool hidden_, jackpots_ = false;
};

}  // namespace odds
