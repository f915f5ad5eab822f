#pragma once

// Letters to the support, and the answer that waits for the player's next login.
#include <string>
#include <string_view>

#include "server/pages/pages.h"

namespace server {

void keepLetter(Core& core, std::string_view form);  // as it was posted; letters from nobody are dropped
std::string answerToLetters(const WebCall& c);       // "" when none is due; given once

}  // namespace server
