#pragma once

// The ids of Neon Sevens' symbols, one bit each, and their groups.
namespace neon_sevens {

constexpr int kBars = 0x7, kSevens = 0x3F8, kHigh = 0x7C000;  // groups
constexpr int kGoodSeven = 32;                                // and all sevens above it
constexpr int kWild = 16384, kDouble = 32768, kTriple = 65536, kBlank = 1048576, kMystery = 2097152;
constexpr int kMiddleRow = 2;

}  // namespace neon_sevens
