#pragma once

// Who is signed in. Web forms carry no token, so this is all that speaks for their "userid". A sign-in begins with the
// web login and lasts until another account signs in on that device, however long the game rests.
#include <cstdint>

#include "server/data/accounts.h"

namespace server::sign_ins {

void begin(Database& database, const Account& a);
bool holds(Database& database, int64_t user);
void endAll(Database& database);

}  // namespace server::sign_ins
