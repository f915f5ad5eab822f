#pragma once

// Playing cards as they travel: 13 x suit + rank, with rank 0 the two and 12 the ace; 52 is the joker.
#include <array>
#include <string_view>
#include <vector>

namespace poker {

constexpr int kRanks = 13, kSuits = 4, kJoker = 52, kHandSize = 5;
constexpr int kTwo = 0, kFour = 2, kEight = 6, kTen = 8, kAce = 12;

using Hand = std::array<int, kHandSize>;

constexpr int rankOf(int card) {
  return card % kRanks;
}
constexpr int suitOf(int card) {
  return card / kRanks;
}

int rankNamed(std::string_view name);                 // "2" to "10", "J", "Q", "K", "A"; -1 for anything else
std::vector<int> cardsNamed(std::string_view names);  // "10H,AS,joker"; none when one is unknown or comes twice

}  // namespace poker
