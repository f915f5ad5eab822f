#pragma once

// One variant of video poker: its deck, its pay table, and what five cards are worth in it.
#include <array>
#include <string>
#include <vector>

#include "server/poker/cards.h"
#include "server/rule.h"

namespace poker {

enum HandId {
  kNothing,
  kPair,
  kTwoPair,
  kThree,
  kStraight,
  kFlush,
  kFullHouse,
  kFourOfAKind,
  kStraightFlush,
  kRoyal,
  kFive,
  kWildRoyal,
  kFourDeuces,
  kFourHigh,
  kFourLow,
  kFourAces,
  kFourLowKicker,
  kFourAcesKicker,
  kHandIds
};

constexpr int kMaxCredits = 5;

struct HandValue {
  HandId id = kNothing;
  int pairRank = 0;
  int number() const { return id * 100'000'000 + pairRank * 1'000'000; }  // "cardval"
};

struct Game {
  int kind = 0;
  std::string name;
  std::array<int, kHandIds> base{};  // pay per credit
  int topRoyal = 0;                  // that of the royal flush at five credits
  int lowestPair = kRanks;           // the lowest rank whose pair pays
  bool deucesWild = false, joker = false;

  int deckSize() const { return joker ? kJoker + 1 : kJoker; }
  int pay(HandId id, int credits) const { return id == kRoyal && credits == kMaxCredits ? topRoyal : base[id]; }
  HandValue value(const Hand& hand) const;  // wild cards count as whatever pays best
};

struct Rules {
  odds::Numbers hands, coins;  // that may be played at once; that a credit may be worth
  std::vector<Game> games;
};
extern const server::Rule<Rules> kRules;

}  // namespace poker
