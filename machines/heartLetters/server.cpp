// The pick game of twenty hearts, and a name for the results that show a big symbol.
#include <algorithm>

#include "server/odds/mechanic.h"

namespace odds {
namespace {

// Three of the hearts are golden. They are the jackpot when they are the first three picks; no other game finds all.
class Hearts : public Mechanic {
 public:
  explicit Hearts(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        numbers_(f.numbers("lineBets")),
        weights_(f.weights("weights", numbers_.size())),
        picks_(f.numbers("picks")),
        goldenOneIn_(f.real("goldenOneIn")),
        jackpotOneIn_(f.real("jackpotOneIn")) {
    if (numbers_.empty()) f.fail("lineBets", "is missing");
    if (picks_.empty() || picks_.size() > kHearts - kGoldenHearts - 1) f.fail("picks", "does not fit the hearts");
    if (goldenOneIn_ < 1 || jackpotOneIn_ < 1) f.fail(goldenOneIn_ < 1 ? "goldenOneIn" : "jackpotOneIn", "is missing");
    if (f.machine().jackpots.empty()) f.fail("jackpotOneIn", "there is no jackpot");
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> cells = trigger_.fires(t);
    if (!cells) return;
    const bool jackpot = t.chance(jackpotOneIn_);
    const auto worth = static_cast<double>(t.jackpotValue(0));
    t.expectJackpots(worth / jackpotOneIn_ - (jackpot ? worth : 0));
    Numbers hearts = jackpot ? Numbers(kGoldenHearts, kGolden) : pick(t);
    const int64_t picks = std::ssize(hearts), golden = std::ranges::count(hearts, kGolden);
    int64_t lineBets = 0;
    for (int64_t& heart : hearts) {
      lineBets += heart;
      heart += kPicked;
    }
    Pay& pay = t.pay(Pay::Bonus, *cells, jackpot ? 0 : lineBets * t.stake.bet);
    if (jackpot)
      t.addJackpot(pay, 0);
    else
      hearts.push_back(kPicked);
    addUnpicked(t, hearts, kGoldenHearts - golden);
    t.report(*cells, picks).values = std::move(hearts);
  }

 private:
  static constexpr size_t kHearts = 20, kGoldenHearts = 3;
  static constexpr int64_t kGolden = 1000, kPicked = 1000000;  // `kPicked` alone is the end heart

  Numbers pick(Turn& t) const {
    Numbers hearts;
    size_t golden = 0;
    for (size_t left = t.draw(picks_) + 1; left > 0; --left) {
      const bool isGolden = golden + 1 < kGoldenHearts && t.chance(goldenOneIn_);
      golden += isGolden;
      hearts.push_back(isGolden ? kGolden : numbers_[t.draw(weights_)]);
    }
    return hearts;
  }

  void addUnpicked(Turn& t, Numbers& hearts, int64_t golden) const {
    while (hearts.size() < kHearts) {
      const bool isGolden = t.below(static_cast<int64_t>(kHearts - hearts.size())) < golden;
      golden -= isGolden;
      hearts.push_back(isGolden ? kGolden : numbers_[t.draw(weights_)]);
    }
  }

  Trigger trigger_;
  Numbers numbers_, weights_;
  Numbers picks_;  // weights of 1, 2, 3 … prizes before the end heart
  double goldenOneIn_, jackpotOneIn_;
};

// Pays nothing: the lines do. Its number is the block's reels × 10 + rows.
class BigSymbol : public Mechanic {
 public:
  using Mechanic::Mechanic;

  void landed(Turn& t) const override {
    constexpr int kReels = 5, kRows = 4, kLeast = 3;
    const auto run = [&](int row) {
      int reels = 0;
      while (reels < kReels && t.at(row * kReels + reels) == t.at(0)) ++reels;
      return reels;
    };
    const int reels = run(0);
    int rows = 1;
    while (rows < kRows && run(rows) >= reels) ++rows;
    if (reels >= kLeast && rows >= kLeast) t.report(0, reels * 10 + rows);
  }
};

const Listed<Hearts> kHeartsListed{"heartLettersHearts"};
const Listed<BigSymbol> kBigSymbolListed{"heartLettersBigSymbol"};

}  // namespace
}  // namespace odds
