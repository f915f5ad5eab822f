#pragma once

// Messages to the support, and the answer that waits for the player's next login or return to the lobby.
#include <string>
#include <string_view>

#include "server/pages/pages.h"

namespace server {

bool keepSupportMessage(Core& core, std::string_view form);  // as it was posted; false: it is not kept
std::string supportReply(const WebCall& c);                  // "" when none is due; given once

}  // namespace server
