#pragma once

// What the pages around friends and gifts share.
#include "server/pages/pages.h"

namespace server {

bool isNeighbour(int64_t id);             // one of the social stand-in's made-up people
void settleNeighbours(const WebCall& c);  // those who play have accounts afterwards

// The first vouched login of a new social id takes over the account of the guest who has asked for that on the device.
void mergeGuest(WebCall& c, const Visitor& visitor);

// The game has lost its own id in the social network and has a new one: the only account there is still its player's.
// So is the only guest of a save that is older than his connection.
void moveOnlyPerson(WebCall& c, const Visitor& visitor);

void putInInbox(const WebCall& c, int64_t event, int64_t pay, const std::string& title,
                const std::string& content = {});
void deliverFriendGifts(const WebCall& c);  // the neighbours' of today

}  // namespace server
