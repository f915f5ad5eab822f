#pragma once

#include <map>
#include <string>

namespace art {

// A ZIP archive of names and bytes; pictures and sounds are stored as they are, the rest is deflated.
std::string zip(const std::map<std::string, std::string>& files);

}  // namespace art
