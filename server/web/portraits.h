#pragma once

// The picture host of the social service's stand-in.
#include <string>
#include <string_view>

#include "server/web/message.h"

namespace server {

inline constexpr std::string_view kPortraits = "/graph/v3.0/";
WebAnswer portrait(const std::string& assets, std::string_view path);  // path: "ID/picture"

}  // namespace server
