#pragma once

// The files that the game downloads: machines as archives, pictures.
#include <optional>
#include <string>
#include <string_view>

#include "server/debug/faults.h"
#include "server/web/message.h"

namespace server {

// A GET of `name`, a path below the folder. Nothing outside it is ever read.
WebAnswer contentFile(const std::string& folder, std::string_view name, const std::optional<Fault>& fault);

}  // namespace server
