#pragma once

// Who is signed in. Web forms carry no token, so this is all that speaks for their "userid". A sign-in begins with the
// web login. It ends when another account signs in on the device, or when the game has been gone for an hour: no link
// to the game socket, no new request. It outlasts a restart of the server. Times are real ones, in seconds.
#include <cstdint>

#include "server/data/accounts.h"

namespace server::sign_ins {

void begin(Database& database, const Account& a);
void linked(Database& database, int64_t user);
void unlinked(Database& database, int64_t user, int64_t now);
void allUnlinked(Database& database, int64_t now);

bool holds(Database& database, int64_t user, int64_t now);
void heardFrom(Database& database, int64_t user, int64_t now);

}  // namespace server::sign_ins
