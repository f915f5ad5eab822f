#pragma once

// What other topics need of the daily wheel.
#include "server/pages/pages.h"

namespace server {

struct WheelRun {
  int64_t product, coupon, turns;  // bought, or given as a coupon
};
struct WheelRules {
  int64_t every, first;              // seconds between two free turns; before a new player's first one
  int64_t aLevel, aFriend, friends;  // coins a level, coins a friend, friends that count
  std::vector<odds::Numbers> pays;   // coins and weight of each segment
  std::vector<WheelRun> runs;
};
extern const Rule<WheelRules> kWheelRules;

// The player's last free turn, and what it would pay once more; 0 once it has.
struct WheelTurn {
  int64_t id = 0, pay = 0;
};
WheelTurn lastTurn(const WebCall& c);
void endChance(const WebCall& c, int64_t turn);

// Coupons of the inbox that are turns of the wheel.
bool isWheelCoupon(const WebCall& c, int64_t event);
// Draws its turns, pays them, and gives them as the wheel shows them. `settled`: what the gift has paid already for a
// free turn; 0: nothing.
Json turnsOfCoupon(WebCall& c, int64_t event, int64_t settled);

}  // namespace server
