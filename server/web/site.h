#pragma once

// The few pages of the web site that the game opens in a browser.
#include <string_view>

#include "server/web/message.h"

namespace server {

WebAnswer sitePage(std::string_view path);  // 404: no such page

}  // namespace server
