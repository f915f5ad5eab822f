#pragma once

// Names of nodes and files that carry a number: numbered("door%d", 3) is "door3". A name without the mark stays as it
// is.
#include <string>
#include <string_view>

inline std::string numbered(std::string name, int number, std::string_view mark = "%d") {
  for (size_t at = name.find(mark); at != std::string::npos; at = name.find(mark, at))
    name.replace(at, mark.size(), std::to_string(number));
  return name;
}
