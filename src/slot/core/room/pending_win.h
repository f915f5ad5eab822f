#pragma once

// What the server has paid for a room's spins and its player has yet to see. An answer's balance knows the bet and all
// wins at once; the counter in the top bar learns of them when the machine shows them. Five figures, all of them coins:
//
//   unshown   the balance leaves it out. `answered` and `takeBet` add to it, `countTo` and `release` take from it
//   award     the same of what new levels have brought, which is no win: `release` takes from it at the level's popup
//   answered  the balance of the last answer, from which the machine's count is reckoned
//   won       by all answers since `close`, whether they have been counted or not: what a player who leaves now misses
//   settled   paid by entering the machine for an earlier visit; set once, by `enter`
//
// A room that ends without `close` lets go of what is unshown: the next counter shows the whole.
#include <cstdint>

#include "model/balance.h"

class PendingWin {
 public:
  explicit PendingWin(Balance& coins) : coins_(coins) {}

  void enter();  // before a counter of the room shows the balance
  void answered(int64_t balance, uint64_t award);
  bool takeBet(uint64_t bet);               // the machine begins to show a paid spin. False: no answer is pending
  uint64_t countTo(uint64_t coins);         // by the machine; returns the balance with what has come beside the spin
  void release(int64_t coins, bool award);  // shown by something else than the machine's count
  void close();                             // all results have been shown

  bool shown() const { return unshown_ && *unshown_ == 0; }  // the counter has all of it, or counts up to it
  uint64_t won() const;
  uint64_t settled() const { return settled_; }

 private:
  Balance& coins_;
  Balance::Held unshown_;  // null: no answer is pending
  Balance::Held award_;    // null: no new level
  int64_t answered_ = 0, won_ = 0;
  uint64_t settled_ = 0;
};
