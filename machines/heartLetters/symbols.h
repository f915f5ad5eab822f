#pragma once

// The ids that the theme relies on. Those up to `kLastLow` are letters, then come the keepsakes.
namespace heartLetters {

constexpr int kLastLow = 8, kLastMid = 128, kHigh1 = 256, kHigh2 = 512, kWild = 1024, kScatter = 2048, kBonus = 4096;

}  // namespace heartLetters
