// Names of cards, for the rules and for results that a developer asks for.
#include "server/poker/cards.h"

#include <algorithm>
#include <string>

#include "base/strings.h"

namespace poker {
namespace {

// Turns written card names into numbers: cardsNamed splits a list, cardNamed takes the last letter
// as the suit and rankNamed looks up what stands before it. The order of the letters in "CDSH"
// gives the suits 0 to 3, so "10H" becomes 3 x 13 + 8 = 47.
int cardNamed(std::string_view name) {
  if (name == "joker") return kJoker;
  if (name.empty()) return -1;
  const size_t suit = std::string_view("CDSH").find(name.back());
  const int rank = rankNamed(name.substr(0, name.size() - 1));
  return suit == std::string_view::npos || rank < 0 ? -1 : static_cast<int>(suit) * kRanks + rank;
}

}  // namespace

int rankNamed(std::string_view name) {
  constexpr std::array<std::string_view, kRanks> kNames = {"2", "3",  "4", "5", "6", "7", "8",
                                                           "9", "10", "J", "Q", "K", "A"};
  const auto found = std::ranges::find(kNames, name);
  return found == kNames.end() ? -1 : static_cast<int>(found - kNames.begin());
}

std::vector<int> cardsNamed(std::string_view names) {
  std::vector<std::string> pieces;
  splitString(std::string(names), pieces, ',');
  std::vector<int> cards;
  for (const std::string& name : pieces) {
    const int card = cardNamed(name);
    // One unknown or repeated name discards the whole list, so a caller gets all the cards or
    // none.
    if (card < 0 || std::ranges::count(cards, card)) return {};
    cards.push_back(card);
  }
  return cards;
}

}  // namespace poker
