#pragma once

// Gold Menagerie's symbol ids. A golden animal is its plain one with one more bit.
#include <array>

namespace menagerie {

constexpr int kHen = 64, kSheep = 128, kDog = 256, kHorse = 512, kGolden = 0x10000;
constexpr int kPiggy = 1024, kWild = 2048, kScatter = 4096, kWild2x = 8192, kWild3x = 16384;
constexpr std::array<int, 4> kCollected = {kGolden + kHorse, kGolden + kDog, kGolden + kSheep, kGolden + kHen};

// -1: it is no golden animal.
constexpr int getOriginalSymbol(int id) {
  for (const int golden : kCollected)
    if (id == golden) return id - kGolden;
  return -1;
}

}  // namespace menagerie
