#pragma once

// A player's last round of video poker as the database keeps it. It holds all that is needed to answer a request twice.
#include <cstdint>
#include <vector>

#include "server/data/database.h"
#include "server/poker/cards.h"

namespace poker {

struct Round {
  enum class Phase {
    Over,
    Dealt,     // the bet is taken
    Drawn,     // all hands are paid
    Staked,    // the gamble's stake is taken and its open card shown
    Revealed,  // the gamble's second card is shown and its pay booked
  };
  Phase phase = Phase::Over;
  int kind = 0, hands = 0, credits = 0;
  int64_t bet = 0;    // of one hand
  int hold = 0;       // as suggested
  int64_t award = 0;  // for the levels that the deal reached
  Hand dealt{};
  std::vector<Hand> drawn{};
  int64_t amount = 0;  // what may be gambled, or is at stake
  int gambles = 0;
  int card = 0;  // the gamble's last

  static Round load(server::Database& database, int64_t user);
  void save(server::Database& database, int64_t user) const;
};

}  // namespace poker
