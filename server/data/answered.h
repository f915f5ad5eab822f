#pragma once

// The requests to money pages that have been answered, so that none is booked twice. The latest thousands are known,
// and the answer as well while it is among the player's latest.
#include <optional>
#include <string>
#include <string_view>

#include "server/data/database.h"

namespace server::answered {

// Nothing: a new request. Empty: an old one whose answer is no longer kept.
std::optional<std::string> find(Database& database, int64_t user, std::string_view request);
void keep(Database& database, int64_t user, std::string_view request, std::string_view answer);

}  // namespace server::answered
