#pragma once

// Coupons of the inbox that are turns of the daily wheel.
#include "server/pages/pages.h"

namespace server {

bool isWheelCoupon(const WebCall& c, int64_t event);
// Draws its turns, pays them, and gives them as the wheel shows them. `settled`: what the gift has paid already for a
// free turn; 0: nothing.
Json turnsOfCoupon(WebCall& c, int64_t event, int64_t settled);

}  // namespace server
