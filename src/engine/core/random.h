#pragma once

// One generator for every choice that is only for the eye. The server decides what costs or pays coins.
#include <cstdint>
#include <random>
#include <utility>

namespace engine {

class Random {
 public:
  int range(int low, int high);  // both ends included
  float unit();                  // 0 <= x < 1
  template <class List>
  void shuffle(List& l) {
    for (int i = static_cast<int>(l.size()) - 1; i > 0; --i) std::swap(l[i], l[range(0, i)]);
  }
  void seed(uint32_t s) { twister_.seed(s); }

 private:
  std::mt19937 twister_;
};
Random& rng();

}  // namespace engine
