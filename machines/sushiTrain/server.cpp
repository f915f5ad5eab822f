// The belts: each stops on a blank, a multiplier or a scatter. A line is multiplied by the sum of the multipliers
// beside its reels, and scatters of belts and reels count together.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Belts : public Mechanic {
 public:
  explicit Belts(const Figures& f)
      : Mechanic(f),
        paid_(f.numbers("weights")),
        free_(f.numbers("freeWeights")),
        scatterOneIn_(f.real("scatterOneIn")),
        spins_(f.number("spins")) {
    if (paid_.size() != kCells.size() || free_.size() != kCells.size()) f.fail("weights", "and freeWeights need five");
    results = {{"plates"}, {"lanterns"}};
  }

  void landed(Turn& t) const override {
    Numbers cells, times;
    for (int reel = 0; reel < t.machine.reels; ++reel) {
      const bool scatter = !t.free() && reel % 2 == 0 && t.chance(scatterOneIn_);
      const size_t drawn = scatter ? 0 : t.draw(t.free() ? free_ : paid_);
      cells.push_back(scatter ? kSideScatter : kCells[drawn]);
      times.push_back(drawn == 0 ? 0 : static_cast<int64_t>(drawn) + 1);
    }
    t.state().values = cells;
    multiply(t, times);
    const Cells scatters = scattersOn(t.machine, t.result.screen());
    const int64_t onBelts = std::ranges::count(cells, kSideScatter);
    if (countOf(scatters) + onBelts < 3) return;
    t.pay(Pay::Scatters, scatters, 0).extra["freegame"] = 1;
    t.addSpins(spins_);
    if (onBelts > 0) t.report("lanterns", scatters, onBelts);
  }

  void spell(Answer& a) const override {
    if (const Event* belts = a.result.event(name)) a.append("freewheel", belts->values);
  }

 private:
  static constexpr Symbol kSideScatter = 4194304;
  static inline const Symbols kCells = {4096, 8192, 16384, 32768, 65536};  // blank, 2 to 5 times

  static void multiply(Turn& t, const Numbers& times) {
    int64_t highest = 0;
    for (Pay& pay : t.result.pays) {
      int64_t sum = 0;
      for (int reel = 0; reel < t.machine.reels && pay.line >= 0; ++reel)
        sum += pay.cells & t.reel(reel) ? times[reel] : 0;
      if (sum > 0) t.multiply(pay, sum);
      highest = std::max(highest, sum);
    }
    if (highest > 0) t.report("plates", 0, highest);
  }

  Numbers paid_, free_;
  double scatterOneIn_;
  int64_t spins_;
};

const Listed<Belts> kBelts{"sushiTrainBelts"};

}  // namespace
}  // namespace odds
