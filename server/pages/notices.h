#pragma once

// What the server has to tell on the way in: maintenance, updates, a welcome back, campaigns and new machines.
#include <optional>

#include "server/pages/pages.h"

namespace server {

// Answers in place of a login's. None: the player may come in.
std::optional<Json> maintenanceNotice(const WebCall& c);
std::optional<Json> updateNotice(const WebCall& c);  // notes the reward that it promises to the player

// Kinds; 0: none.
int newMachine(const WebCall& c);         // as announced to this player
int comingSoonMachine(const WebCall& c);  // opens tomorrow
// Whether the game may announce it now: not on a return that brings a new machine.
bool announcesComingSoon(const WebCall& c);

}  // namespace server
