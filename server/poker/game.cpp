// Ranks a hand, and reads the variants from server/rules/poker.json.
#include "server/poker/game.h"

#include <algorithm>
#include <bit>

namespace poker {
namespace {

// The cards that are not wild, counted by rank.
struct Shape {
  int wilds = 0;
  unsigned ranks = 0, suits = 0;  // one bit each
  int most = 0, mostRank = 0;     // the largest group; of two alike the higher
  int groups() const { return std::popcount(ranks); }
  bool flush() const { return std::popcount(suits) <= 1; }
};

Shape shapeOf(const Game& game, const Hand& hand) {
  Shape shape;
  std::array<char, kRanks> counts{};
  for (const int card : hand) {
    const int rank = rankOf(card);
    if (card == kJoker || (game.deucesWild && rank == kTwo)) {
      ++shape.wilds;
      continue;
    }
    shape.ranks |= 1u << rank;
    shape.suits |= 1u << suitOf(card);
    const int count = ++counts[rank];
    if (count > shape.most || (count == shape.most && rank > shape.mostRank)) shape.most = count, shape.mostRank = rank;
  }
  return shape;
}

bool isStraight(const Shape& shape) {
  constexpr unsigned kAceToFive = 1u << kAce | 0b1111;
  if (shape.most > 1) return false;
  return (shape.ranks >> std::countr_zero(shape.ranks)) < 1u << kHandSize || (shape.ranks & ~kAceToFive) == 0;
}

}  // namespace

HandValue Game::value(const Hand& hand) const {
  const Shape s = shapeOf(*this, hand);
  HandId best = kNothing;
  const auto offer = [&](HandId id, bool made) {  // of two that pay alike, the one offered first
    if (made && base[id] > base[best]) best = id;
  };
  const int alike = s.most + s.wilds;
  if (alike >= 4) {
    const int kicker = std::countr_zero(s.ranks & ~(1u << s.mostRank));
    const bool aces = s.mostRank == kAce, low = s.mostRank <= kFour;
    offer(kFourDeuces, s.wilds == 4);
    offer(kFive, alike == 5);
    offer(kFourAcesKicker, aces && kicker <= kFour);
    offer(kFourLowKicker, low && (kicker <= kFour || kicker == kAce));
    offer(aces ? kFourAces : low ? kFourLow : kFourHigh, true);
    offer(kFourOfAKind, true);
  }
  const bool straight = isStraight(s), flush = s.flush();
  offer(s.wilds ? kWildRoyal : kRoyal, straight && flush && std::countr_zero(s.ranks) >= kTen);
  offer(kStraightFlush, straight && flush);
  offer(kFullHouse, s.groups() == 2 && s.most <= 3);
  offer(kFlush, flush);
  offer(kStraight, straight);
  offer(kThree, alike >= 3);
  offer(kTwoPair, s.groups() == 3 && s.most == 2);
  offer(kPair, alike == 2 && s.mostRank >= lowestPair);
  return {best, best == kPair ? s.mostRank : 0};
}

std::vector<Game> readGames(const jsonw::Value& rules) {
  const jsonw::Value* poker = jsonw::getObject(rules, "poker");
  const jsonw::Value* list = jsonw::getArray(poker, "games");
  if (!list) return {};
  std::vector<Game> games;
  for (const jsonw::Value& entry : list->GetArray()) {
    Game& game = games.emplace_back();
    game.kind = jsonw::GetInt(entry, "kind");
    game.name = jsonw::GetString(entry, "name");
    game.topRoyal = jsonw::GetInt(poker, "top_royal");
    game.deucesWild = jsonw::GetString(entry, "wild") == "deuces";
    game.joker = jsonw::GetString(entry, "wild") == "joker";
    if (const int rank = rankNamed(jsonw::GetString(entry, "pair")); rank >= 0) game.lowestPair = rank;
    const jsonw::Value* base = jsonw::getArray(entry, "base");
    for (unsigned id = 0; base && id < std::min<unsigned>(base->Size(), kHandIds); ++id) {
      jsonw::GetInt((*base)[id], game.base[id], 0);
    }
  }
  return games;
}

}  // namespace poker
