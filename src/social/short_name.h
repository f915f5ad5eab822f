#pragma once

// Other people's names can be of any length and script; a row shows their beginning.
#include <string>

#include "engine/text/text.h"

inline std::string shortName(const std::string& name) {
  constexpr int kMaxLetters = 24;
  int letters = 0;
  for (size_t at = 0; at < name.size(); ++at) {
    const bool beginsLetter = (name[at] & 0xC0) != 0x80;
    if (beginsLetter && ++letters > kMaxLetters) return name.substr(0, at) + "...";
  }
  return name;
}

// The same, but never nothing.
inline std::string shownName(const std::string& name) {
  return engine::canBeSeen(name) ? shortName(name) : "A friend";
}
