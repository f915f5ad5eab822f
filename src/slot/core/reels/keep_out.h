#pragma once

// Keeps symbols away from a place of a spin's strip, such as large ones that would peep in next to the result.
#include <algorithm>
#include <vector>

// An unwanted entry gives way to the strip's first one that is not, if there is any.
inline void keepOut(std::vector<int>& strip, size_t index, std::initializer_list<int> unwanted) {
  const auto wanted = [unwanted](int id) { return std::ranges::count(unwanted, id) == 0; };
  if (index >= strip.size() || wanted(strip[index])) return;
  if (const auto other = std::ranges::find_if(strip, wanted); other != strip.end()) strip[index] = *other;
}
