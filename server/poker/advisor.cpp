// Sets of cards are numbered by the combinatorial number system: ascending cards c1 < c2 < ... give the sum of C(ci,
// i).
#include "server/poker/advisor.h"

#include <algorithm>
#include <bit>
#include <cstdio>

namespace poker {
namespace {

// Computes the best hold of a deal and a game's overall return from tables built once per Advisor.
// The constructor adds up pays from five-card hands down to the empty set, and adviseSorted then
// only reads those sums. kChoose gives each set its index, so every step that builds or looks up a
// number relies on ascending cards. That is why advise sorts the deal first and maps the hold
// back, while perfectReturn can pass on the hands of forEachSet as they come.
constexpr unsigned kHolds = 1 << kHandSize, kAllHeld = kHolds - 1;

constexpr auto kChoose = [] {  // [n][k]
  std::array<std::array<int, kHandSize + 1>, kJoker + 2> table{};
  for (size_t n = 0; n < table.size(); ++n) {
    table[n][0] = 1;
    for (int k = 1; n > 0 && k <= kHandSize; ++k) table[n][k] = table[n - 1][k - 1] + table[n - 1][k];
  }
  return table;
}();

// Every set of `size` cards, ascending within itself, in the order of their numbers.
template <class Visit>
void forEachSet(int deck, int size, Visit visit) {
  Hand cards = {0, 1, 2, 3, 4};
  for (int number = 0; number < kChoose[deck][size]; ++number) {
    visit(cards, number);
    int i = 0;
    // The lowest card that can rise without meeting the next one goes up, and those below it
    // restart at the bottom: {0, 1, 4}, number 4, is followed by {0, 2, 4}, number 5.
    for (; i + 1 < size && cards[i] + 1 == cards[i + 1]; ++i) cards[i] = i;
    ++cards[i];
  }
}

// Adds the amount to each set that lacks one of these cards.
void addToSmaller(const Hand& cards, int size, int32_t amount, std::vector<int32_t>& sums) {
  // Starts with the set that lacks the lowest card; each later step puts card i - 1 back and takes
  // card i out. For {2, 5, 7} the numbers are 26, 23 and 12.
  int number = 0;
  for (int i = 1; i < size; ++i) number += kChoose[cards[i]][i];
  sums[number] += amount;
  for (int i = 1; i < size; ++i) {
    number += kChoose[cards[i - 1]][i] - kChoose[cards[i]][i];
    sums[number] += amount;
  }
}

}  // namespace

Advisor::Advisor(Game game, int credits) : game_(std::move(game)), credits_(credits) {
  const int deck = game_.deckSize();
  for (int size = 0; size < kHandSize; ++size) sums_[size].resize(kChoose[deck][size]);
  forEachSet(deck, kHandSize, [&](const Hand& hand, int) {
    if (const int pay = game_.pay(game_.value(hand).id, credits_)) addToSmaller(hand, kHandSize, pay, sums_.back());
  });
  for (int size = kHandSize - 1; size > 0; --size) {
    forEachSet(deck, size, [&](const Hand& set, int n) { addToSmaller(set, size, sums_[size][n], sums_[size - 1]); });
    for (int32_t& sum : sums_[size - 1]) sum /= kHandSize - size + 1;  // a hand came once through each other card
  }
}

Advisor::Advice Advisor::adviseSorted(const Hand& dealt) const {
  std::array<int, kHolds> numbers{};
  std::array<int32_t, kHolds> pays{sums_[0][0]};
  for (unsigned hold = 1; hold < kAllHeld; ++hold) {
    const int top = std::bit_width(hold) - 1, size = std::popcount(hold);
    // Without its top card the hold is a smaller one whose number is already known, so one term is
    // enough.
    numbers[hold] = numbers[hold ^ 1u << top] + kChoose[dealt[top]][size];
    pays[hold] = sums_[size][numbers[hold]];
  }
  pays[kAllHeld] = game_.pay(game_.value(dealt).id, credits_);
  // Goes card by card, so that pays[hold] ends up covering only the hands that keep the held cards
  // and none of the discarded ones.
  for (unsigned card = 1; card < kHolds; card <<= 1) {
    for (unsigned hold = 0; hold < kHolds; ++hold) {
      if (!(hold & card)) pays[hold] -= pays[hold | card];
    }
  }
  Advice best;
  for (unsigned hold = 0; hold < kHolds; ++hold) {
    const double draws = kChoose[game_.deckSize() - kHandSize][kHandSize - std::popcount(hold)];
    // On a tie the higher hold number wins, so a deal where every hold is worth 0 is held whole.
    if (pays[hold] / draws >= best.value) best = {static_cast<int>(hold), pays[hold] / draws};
  }
  return best;
}

Advisor::Advice Advisor::advise(const Hand& dealt) const {
  Hand sorted = dealt;
  std::ranges::sort(sorted);
  const Advice best = adviseSorted(sorted);
  int hold = 0;
  // Bit i must speak of dealt[i], so its bit is fetched from where that card stands in the sorted
  // hand.
  for (int i = 0; i < kHandSize; ++i)
    hold |= (best.hold >> (std::ranges::find(sorted, dealt[i]) - sorted.begin()) & 1) << i;
  return {hold, best.value};
}

double Advisor::perfectReturn() const {
  double sum = 0;
  forEachSet(game_.deckSize(), kHandSize, [&](const Hand& dealt, int) { sum += adviseSorted(dealt).value; });
  return sum / kChoose[game_.deckSize()][kHandSize];
}

void printReturns(const std::vector<Game>& games) {
  for (const Game& game : games) {
    std::printf("%d %-20s %8.4f %%\n", game.kind, game.name.c_str(), 100 * Advisor(game, kMaxCredits).perfectReturn());
  }
}

}  // namespace poker
