#pragma once

// Tables that ship with the game until the server sends a newer copy, which the player's folder then keeps. A copy that
// cannot be read is thrown away, and the next login asks for it again.
#include <string>

#include "base/json.h"

namespace saved_data {

enum class Source { None, Shipped, Saved };

Source readArray(const std::string& saved, const std::string& shipped, jsonw::Document& doc);
bool writeArray(jsonw::From array, const std::string& name);  // false: no entries, or no room; the old copy stands

}  // namespace saved_data
