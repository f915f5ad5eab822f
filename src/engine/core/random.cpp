#include "engine/core/random.h"

namespace engine {

int Random::range(int low, int high) {
  if (high <= low) return low;
  return std::uniform_int_distribution<int>(low, high)(twister_);
}

float Random::unit() {
  return static_cast<float>(twister_() >> 8) * 0x1p-24f;  // the 24 bits that a float holds, so never 1
}

Random& rng() {
  static Random random = [] {
    Random r;
    r.seed(std::random_device{}());
    return r;
  }();
  return random;
}

}  // namespace engine
