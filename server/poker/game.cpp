// Ranks a hand, and reads the variants from server/rules/poker.json.
#include "server/poker/game.h"

#include <algorithm>
#include <bit>

namespace poker {
namespace {

// The cards that are not wild, counted by rank.
struct Shape {
  // Counts the joker and, where deuces are wild, the twos; these appear in none of the other
  // fields.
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
    // Taking the higher rank also among single cards matters with a wild card: joker, K, 9, 5, 3
    // becomes a pair of kings.
    if (count > shape.most || (count == shape.most && rank > shape.mostRank)) shape.most = count, shape.mostRank = rank;
  }
  return shape;
}

bool isStraight(const Shape& shape) {
  constexpr unsigned kAceToFive = 1u << kAce | 0b1111;
  if (shape.most > 1) return false;
  // Moves the lowest rank to bit 0; a result below 32 means that all ranks lie within five, and
  // wild cards fill the gaps. 5, 6, 8, 9 and a joker give 0b11011 = 27. The second test lets the
  // ace count below the two. `ranks` is never 0, since a hand has at most four wild cards.
  return (shape.ranks >> std::countr_zero(shape.ranks)) < 1u << kHandSize || (shape.ranks & ~kAceToFive) == 0;
}

}  // namespace

HandValue Game::value(const Hand& hand) const {
  const Shape s = shapeOf(*this, hand);
  HandId best = kNothing;
  const auto offer = [&](HandId id, bool made) {  // of two that pay alike, the one offered first
    // The pay table decides what a hand is called, so ids that pay 0 drop out of a variant where
    // kNothing pays 0. The comparison uses `base`; topRoyal has no part in it.
    if (made && base[id] > base[best]) best = id;
  };
  const int alike = s.most + s.wilds;
  if (alike >= 4) {
    // The lowest rank beside the four. With five alike no bit is left, and the result is the width
    // of unsigned, which passes none of the kicker tests.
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
  // In a straight flush a lowest rank of ten or more leaves only ten to ace.
  offer(s.wilds ? kWildRoyal : kRoyal, straight && flush && std::countr_zero(s.ranks) >= kTen);
  offer(kStraightFlush, straight && flush);
  offer(kFullHouse, s.groups() == 2 && s.most <= 3);
  offer(kFlush, flush);
  offer(kStraight, straight);
  offer(kThree, alike >= 3);
  offer(kTwoPair, s.groups() == 3 && s.most == 2);
  offer(kPair, alike == 2 && s.mostRank >= lowestPair);
  // Only a pair reports its rank: kings give the number 100,000,000 + 11 x 1,000,000 =
  // 111,000,000.
  return {best, best == kPair ? s.mostRank : 0};
}

const server::Rule<Rules> kRules{"poker", [](const server::Figures& file) {
                                   const server::Figures f = file.object("poker");
                                   Rules rules{f.neededNumbers("hands"), f.neededNumbers("coins"), {}};
                                   for (const server::Figures& g : f.neededObjects("games")) {
                                     Game& game = rules.games.emplace_back();
                                     game.kind = static_cast<int>(g.atLeast("kind", 1));
                                     game.name = g.neededText("name");
                                     // Read from the outer object, so all variants share one top
                                     // royal.
                                     game.topRoyal = static_cast<int>(f.atLeast("top_royal", 1));
                                     const std::string wild = g.word("wild", {"none", "deuces", "joker"});
                                     game.deucesWild = wild == "deuces";
                                     game.joker = wild == "joker";
                                     // Without "pair" the limit stays at kRanks, which no rank
                                     // reaches, so no pair pays.
                                     if (g.has("pair")) game.lowestPair = rankNamed(g.text("pair"));
                                     if (game.lowestPair < 0) g.fail("pair", "is no rank");
                                     const odds::Numbers base = g.neededNumbers("base");
                                     // Must precede the copy, which would write past the array. A
                                     // shorter list leaves the remaining pays at 0.
                                     if (base.size() > kHandIds) g.fail("base", "has too many pays");
                                     std::ranges::copy(base, game.base.begin());
                                   }
                                   return rules;
                                 }};

}  // namespace poker
