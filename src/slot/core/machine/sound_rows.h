#pragma once

// Short ways to write the usual kinds of SoundRow.
#include <string>
#include <utility>
#include <vector>

#include "slot/core/machine/machine_spec.h"

// Heard also after the player has hurried a spin without a win.
inline SoundRow forced(std::string name) {
  return {.name = std::move(name), .forced = true};
}

inline SoundRow looping(std::string name) {
  return {.name = std::move(name), .loop = true};
}

// For `SoundSpec::bigWins`: each kind of big win has a tune that takes the place of the background music.
inline std::vector<SoundRow> bigWinMusic() {
  std::vector<SoundRow> rows;
  for (const char* name : {"bigwin_bgm", "megawin_bgm", "incredible_bgm", "greatwin_bgm", "luckywin_bgm"})
    rows.push_back({.name = name, .music = true});
  return rows;
}
