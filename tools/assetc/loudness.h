#pragma once

#include "assetc/players.h"

namespace art {

double lufs(const Stereo& sound);  // by ITU-R BS.1770; silence: -70
void limit(const std::vector<std::vector<float>*>& channels,
           double top);  // turns down, for some milliseconds, only what is above

}  // namespace art
