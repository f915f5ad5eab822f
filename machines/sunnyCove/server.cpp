// Sunny Cove's own rules: scatters that count once or twice, the wave of a chance spin, and the spins that console for
// a poor series.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr int kScatterLine = -1, kDontWorryLine = -3;

// `spins` by the scatters' count, from 1 on; the `doubles` count twice. In a series any win adds `more`.
class Parasols : public Mechanic {
 public:
  explicit Parasols(const Figures& f)
      : Mechanic(f), doubles_(f.symbols("doubles")), spins_(f.numbers("spins")), more_(f.count("more")) {
    if (spins_.empty()) f.fail("spins", "is missing");
    results = {{"extra", true}};
  }

  void landed(Turn& t) const override {
    const Cells cells = scattersOn(t.machine, t.result.screen());
    const size_t count = countOf(cells) + countOf(t.cellsWith(doubles_));
    const int64_t spins = count == 0 ? 0 : spins_[std::min(count, spins_.size()) - 1];
    if (spins == 0) return;
    t.pay(kScatterLine, cells, 0);
    t.addSpins(t.free() ? more_ : spins);
  }

 private:
  Symbols doubles_;
  Numbers spins_;
  int64_t more_;
};

// Once in `oneIn` spins the wave makes whole reels wild: its number is 1. It also heralds one in `heraldsOneIn` of the
// spins that win a series: 2.
class Wave : public Mechanic {
 public:
  explicit Wave(const Figures& f)
      : Mechanic(f),
        wild_(f.symbol("symbol")),
        oneIn_(f.real("oneIn")),
        heraldsOneIn_(f.real("heraldsOneIn")),
        counts_(f.numbers("counts")),
        weights_(f.weights("weights", counts_.size())) {
    if (counts_.empty()) f.fail("counts", "is missing");
  }

  void shape(Turn& t) const override {
    if (!t.chance(oneIn_)) return;
    const Cells topRow = cellBit(t.machine.reels) - 1;
    const Cells cells = t.reelsOf(t.someOf(topRow, counts_[t.draw(weights_)]));
    t.put(cells, wild_);
    t.report(cells, 1);
  }

  void landed(Turn& t) const override {
    if (t.result.wonSpins > 0 && !t.result.happened(name) && t.chance(heraldsOneIn_))
      t.report(scattersOn(t.machine, t.result.screen()), 2);
  }

 private:
  Symbol wild_;
  double oneIn_, heraldsOneIn_;
  Numbers counts_, weights_;
};

// A series that is about to end with less than `below` bets may get `spins` more, once.
class DontWorry : public Mechanic {
 public:
  explicit DontWorry(const Figures& f)
      : Mechanic(f), below_(f.count("below")), spins_(f.count("spins")), oneIn_(f.real("oneIn")) {
    onlyInFreeSpins();
  }

  void landed(Turn& t) const override {
    Memory& series = t.memory<Memory>();
    series.won += t.result.paid();
    if (series.consoled || !t.lastFreeSpin() || series.won >= below_ * t.stake.charge() || !t.chance(oneIn_)) return;
    series.consoled = true;
    t.pay(kDontWorryLine, 0, 0);
    t.addSpins(spins_);
    t.report(0, spins_);
  }

 private:
  struct Memory {
    int64_t won = 0;
    bool consoled = false;
  };
  int64_t below_, spins_;
  double oneIn_;
};

const Listed<Parasols> kParasols{"sunnyCoveParasols"};
const Listed<Wave> kWave{"sunnyCoveWave"};
const Listed<DontWorry> kDontWorry{"sunnyCoveDontWorry"};

}  // namespace
}  // namespace odds
