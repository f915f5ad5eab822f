#pragma once

// All that an ad may multiply: what a player's last paid spin has won, with its free games, and what the last new
// levels have brought.
#include <vector>

#include "server/data/database.h"
#include "server/odds/result.h"

namespace server::last_win {

struct Win {
  int64_t spin = 0;  // counts the player's paid spins
  int64_t coins = 0;
  int64_t award = 0;
};

void begin(Database& database, int64_t user, const std::vector<odds::Result>& results);
void add(Database& database, int64_t user, const std::vector<odds::Result>& freeGames);
void levelUp(Database& database, int64_t user, int64_t award);
Win of(Database& database, int64_t user);

}  // namespace server::last_win
