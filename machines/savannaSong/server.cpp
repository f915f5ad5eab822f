// The fourth drum. It turns in some paid spins and in every free one, and stops with one value in its middle row. A
// scatter on every reel wins free games, whose number the client reveals on the same drum.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class FourthDrum : public Mechanic {
 public:
  explicit FourthDrum(const Figures& f)
      : Mechanic(f),
        scatters_(f.numbers("scatters")),
        scatterBets_(f.number("scatterBets")),
        paid_(f.numbers("paidKinds")),
        free_(f.numbers("freeKinds")),
        times_(valuesOf(f, "times", "timesWeights")),
        more_(valuesOf(f, "more", "moreWeights")),
        games_(valuesOf(f, "games", "gamesWeights")) {
    if (paid_.size() != 3 || free_.size() != 3) f.fail("paidKinds", "and freeKinds need three weights each");
    results = {{"multiply"}, {"games"}, {"gift"}, {"more", true}, {"extra", true}};
  }

  void landed(Turn& t) const override {
    const Cells scatters = t.cellsWith(Symbols(scatters_.begin(), scatters_.end()));
    const bool everyReel = (scatters & t.reel(0)) && (scatters & t.reel(1)) && (scatters & t.reel(2));
    const size_t drawn = t.draw(t.free() ? free_ : paid_);  // still, a multiplier, spins
    if (drawn == 1) multiply(t);
    if (drawn == 2 && t.free()) giveSpins(t, "more", kExtraSpins, more_);
    if (drawn == 2 && !t.free() && !everyReel) giveSpins(t, "gift", kFreeGames, games_);
    if (!everyReel) return;
    const int64_t games = games_.draw(t);
    t.pay(Pay::Scatters, scatters, scatterBets_ * t.stake.charge());
    t.addSpins(games);
    t.report("games", scatters, games);
  }

  void spell(Answer& a) const override {
    Numbers wheel = {0, 0, 0, 0};
    for (const Event& event : a.result.events)
      if (event.values.size() == wheel.size()) wheel = event.values;
    a.append("freewheel", wheel);
  }

 private:
  static constexpr int kMultipliers = 1, kExtraSpins = 2, kFreeGames = 4;

  struct Values {
    Numbers values, weights;
    int64_t draw(Turn& t) const { return values[t.draw(weights)]; }
  };
  static Values valuesOf(const Figures& f, const char* values, const char* weights) {
    Values read{f.numbers(values), f.numbers(weights)};
    if (read.values.empty() || read.values.size() != read.weights.size()) f.fail(values, "needs a weight for each");
    return read;
  }

  void multiply(Turn& t) const {
    const int64_t times = times_.draw(t);
    for (Pay& pay : t.result.pays) t.multiply(pay, times);
    const Cells won = t.payingCells();
    (won ? t.report("multiply", won, times) : t.state()).values = {kMultipliers, 0, times, 0};
  }

  static void giveSpins(Turn& t, std::string_view result, int kind, const Values& from) {
    const int64_t spins = from.draw(t);
    t.addSpins(spins);
    t.report(result, 0, spins).values = {kind, 0, spins, 0};
  }

  Numbers scatters_;
  int64_t scatterBets_;
  Numbers paid_, free_;
  Values times_, more_, games_;
};

const Listed<FourthDrum> kFourthDrum{"savannaSongDrum"};

}  // namespace
}  // namespace odds
