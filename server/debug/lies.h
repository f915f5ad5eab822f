#pragma once

// Machine answers that are well-formed and wrong, for the faults "absurd" and "short".
#include <string>

#include "server/odds/evaluator.h"

namespace server {

// One value, at any depth, becomes too large, negative, empty or of another type. What names the answer and what tells
// the player's balance and level stays true.
std::string absurd(const std::string& answer, odds::Random& random);
std::string halved(const std::string& answer);  // its lists too short

}  // namespace server
