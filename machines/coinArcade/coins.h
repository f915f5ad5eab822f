#pragma once

// Coin Arcade's symbol ids and what its coins are worth. The game and the server both go by them.
#include <array>
#include <bit>
#include <cstdint>

namespace coin_arcade {

constexpr int kReels = 5, kRows = 3, kCells = kReels * kRows;
constexpr int kFirstHigh = 32, kLastHigh = 256, kWild = 512, kScatter = 1024;
constexpr int kAnyCoin = 268435456;  // on strips only: stands for a coin that is yet to be drawn
constexpr int kGrandCoin = 2048, kFirstValueCoin = 32768;
constexpr std::array kJackpotCoins = {kGrandCoin, 16384, 8192, 4096};        // GRAND, MAJOR, MINOR, MINI
constexpr std::array kMultiples = {1, 2, 3, 4, 5, 6, 7, 8, 13, 15, 20, 25};  // of the total bet, by rising id
constexpr int kJackpotLine = -2, kValueLine = -3;                            // as numbers, for the server

// In free spins one symbol covers the three middle reels. It goes by its first cell.
constexpr int kBigCell = 1;
constexpr uint64_t kBigCells = 0b01110'01110'01110;

constexpr bool isCoin(int64_t id) {
  return id > 0 && (id & 0x7FFF800) == id;
}

// -1: no jackpot coin.
constexpr int jackpotOf(int64_t id) {
  for (int index = 0; index < std::ssize(kJackpotCoins); ++index)
    if (kJackpotCoins[index] == id) return index;
  return -1;
}

// 0: no value coin.
constexpr int multipleOf(int64_t id) {
  if (!isCoin(id) || id < kFirstValueCoin || !std::has_single_bit(static_cast<uint64_t>(id))) return 0;
  return kMultiples[std::countr_zero(static_cast<uint64_t>(id / kFirstValueCoin))];
}

}  // namespace coin_arcade
