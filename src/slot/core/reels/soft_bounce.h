#pragma once

// Stop bounces for `ReelSpec::bounce`.
#include <iterator>
#include <vector>

// A quick dip of a quarter symbol and a slow return, which several machines share.
inline std::vector<float> softBounce() {
  constexpr float kDepths[] = {0.14805195f, 0.20571429f,  0.2313117f,  0.24322078f,    0.25376624f,  0.2657143f,
                               0.25376624f, 0.24322078f,  0.2313117f,  0.22571428f,    0.21376623f,  0.20571429f,
                               0.18584415f, 0.16376624f,  0.14805195f, 0.123766236f,   0.102337666f, 0.08222078f,
                               0.06322078f, 0.044155844f, 0.02131169f, 0.00025974025f, 0.0f};
  return {std::begin(kDepths), std::end(kDepths)};
}

// ---- kept for others: the game itself uses none of these ----

// A short, hard stop that hardly trembles.
inline std::vector<float> firmBounce() {
  return {0.010877193f, 0.010877193f, -0.02859649f, -0.02859649f, 0.013157895f, 0.013157895f, -0.000877193f, 0};
}
