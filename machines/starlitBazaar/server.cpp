// Starlit Bazaar's lamps: each one holds free games, which the player may trade for one turn of a prize wheel.
#include <numeric>

#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr int kTakeSpins = 1, kTakeWheel = 2;
constexpr size_t kSegments = 10;
constexpr int kWheelLine = -2;

class Lamps : public Mechanic {
 public:
  explicit Lamps(const Figures& f)
      : Mechanic(f),
        lamps_(f.symbols("symbols")),
        reels_(f.count("fromLeft")),
        games_(f.lists("games")),
        wheel_(f.numbers("wheel")),
        weights_(f.weights("weights", wheel_.size())) {
    if (std::ssize(games_) != f.machine().reels) f.fail("games", "needs one list per reel");
    if (wheel_.size() != kSegments) f.fail("wheel", "needs ten multipliers");
    choices = {kTakeSpins, kTakeWheel};
    results.push_back({"extra", true});
  }

  void begin(Series& series) const override { series.traded = series.choice == kTakeWheel; }

  void shape(Turn& t) const override { t.readsLines = !t.series.traded; }

  void landed(Turn& t) const override { t.series.traded ? turnWheel(t) : countLamps(t); }

  void spell(Answer& a) const override {
    const Event* e = a.result.event(name);
    if (!e) return;
    if (e->cells == 0) {  // the wheel
      a.set("freespin", 0);
      a.append("freewheel", wheel_);
      return a.append("freewheel", {e->number});
    }
    a.append("freewheel", a.grid(fitted(*e, a.result.wonSpins)));
    const int64_t unit = a.stake.bet * a.result.freeSpins;
    a.append("freewheel", {std::ranges::min(wheel_) * unit, std::ranges::max(wheel_) * unit});
  }

 private:
  void countLamps(Turn& t) const {
    const Cells all = t.cellsWith(lamps_);
    Cells row = 0;
    int reel = 0;
    for (; reel < t.machine.reels && (all & t.reel(reel)); ++reel) row |= all & t.reel(reel);
    if (reel < reels_) return;
    Event& e = t.free() ? t.state(row) : t.report(row);
    for (const int cell : listOf(row)) {
      const Numbers& games = games_[cell % t.machine.reels];
      e.values.push_back(games[t.below(std::ssize(games))]);
      t.addSpins(e.values.back());
    }
    t.pay(t.machine.rules().scatterLine, row, 0);
  }

  // The game works the prize out by itself, so the answer lists no pay.
  void turnWheel(Turn& t) const {
    const int64_t multiplier = wheel_[t.draw(weights_)];
    t.pay(kWheelLine, 0, multiplier * t.stake.bet * t.series.spins).hidden = true;
    t.state(0, multiplier);
  }

  // The game adds up the lamps, so they must hold what was granted: a wish or the longest series may have changed it.
  static Event fitted(Event e, int64_t granted) {
    int64_t missing = granted - std::reduce(e.values.begin(), e.values.end());
    for (auto value = e.values.rbegin(); value != e.values.rend(); ++value) {
      const int64_t change = std::max(missing, -*value);
      *value += change, missing -= change;
    }
    return e;
  }

  Symbols lamps_;
  int64_t reels_;
  std::vector<Numbers> games_;
  Numbers wheel_, weights_;
};

const Listed<Lamps> kLamps{"starlitBazaarLamps"};

}  // namespace
}  // namespace odds
