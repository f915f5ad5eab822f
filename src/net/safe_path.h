#pragma once

// Names that come from outside and become files.
#include <algorithm>
#include <string_view>

namespace net {

// A relative name that cannot leave the folder it is looked up in.
inline bool staysInside(std::string_view name) {
  if (name.empty() || name.find('\\') != name.npos || name.find('\0') != name.npos) return false;
  for (size_t at = 0; at <= name.size();) {
    const size_t end = std::min(name.find('/', at), name.size());
    const std::string_view segment = name.substr(at, end - at);
    if (segment.empty() || segment == "." || segment == "..") return false;
    at = end + 1;
  }
  return true;
}

// Of a file elsewhere, not a name within a folder.
inline bool isAddress(std::string_view name) {
  return name.find("http://") != name.npos || name.find("https://") != name.npos;
}

}  // namespace net
