#pragma once

// A stop bounce for `ReelSpec::bounce` that several machines share: a quick dip of a quarter symbol and a slow return.
#include <iterator>
#include <vector>

inline std::vector<float> softBounce() {
  constexpr float kDepths[] = {0.14805195f, 0.20571429f,  0.2313117f,  0.24322078f,    0.25376624f,  0.2657143f,
                               0.25376624f, 0.24322078f,  0.2313117f,  0.22571428f,    0.21376623f,  0.20571429f,
                               0.18584415f, 0.16376624f,  0.14805195f, 0.123766236f,   0.102337666f, 0.08222078f,
                               0.06322078f, 0.044155844f, 0.02131169f, 0.00025974025f, 0.0f};
  return {std::begin(kDepths), std::end(kDepths)};
}
