#pragma once

#include <string>
#include <vector>

namespace art {

// One file in Vorbis, which keeps the exact number of samples: a loop has no gap. Quality -0.1 to 1.
std::string ogg(const std::vector<const std::vector<float>*>& channels, int rate, float quality);

}  // namespace art
