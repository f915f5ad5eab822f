#pragma once

// What the web server's answers say.
#include <string_view>

#include "base/json.h"

namespace net {

// The JSON behind "signed_request=". False: there is no such mark, so it is not our server's answer. What cannot be
// read leaves a null root.
bool readWebAnswer(std::string_view body, jsonw::Document& json);

// Objects and lists that come as quoted texts become real ones; all other texts stay as they are.
void readWebJson(std::string_view text, jsonw::Document& json);

}  // namespace net
