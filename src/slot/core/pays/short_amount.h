#pragma once

// An amount in a few signs, for wheels and message panels: "500", "1.5K", "25M". Whatever is not whole keeps one
// decimal, also where that rounds to 0: "2.0M".
#include <cmath>
#include <cstdint>
#include <iterator>
#include <string>

#include "engine/core/log.h"

inline std::string shortAmount(uint64_t coins) {
  static constexpr const char* kUnits[] = {"", "K", "M", "B", "T"};
  auto amount = static_cast<double>(coins);
  size_t unit = 0;
  for (; amount >= 1000 && unit + 1 < std::size(kUnits); ++unit) amount /= 1000;
  return engine::strf(amount == std::floor(amount) ? "%.0f%s" : "%.1f%s", amount, kUnits[unit]);
}
