#include "model/player_records.h"

#include <algorithm>

std::string WebPopupInfo::fileName() const {
  constexpr size_t characters = 4;
  const std::string ending = imgUrl.substr(imgUrl.size() - std::min(characters, imgUrl.size()));
  const bool fit = std::all_of(ending.begin(), ending.end(), [](unsigned char c) {
    return c < 128 && (std::isalnum(c) || c == '.' || c == '_' || c == '-');
  });
  return fit && !ending.empty() ? "WebPopup" + std::to_string(idx) + ending : "";
}
