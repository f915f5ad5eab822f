// Ghost Train's pumpkins. In paid spins they fill a gauge, which starts one of three features when it is full; free
// spins use it up. There it stands full: pumpkins are wild, and each may start a feature.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

enum Kind { kMid, kRandom, kStacked, kKinds };
constexpr const char* kNames[kKinds] = {"mid", "random", "stacked"};
constexpr int64_t kFull = 1000;

class Pumpkins : public Mechanic {
 public:
  explicit Pumpkins(const Figures& f)
      : Mechanic(f),
        scatter_(f.symbol("scatter")),
        wildScatter_(f.symbol("wildScatter")),
        wild_(f.symbol("wild")),
        mids_(f.symbols("mids")),
        targets_(f.symbols("targets")),
        steps_(f.numbers("steps")),
        kinds_(f.weights("weights", kKinds)),
        wilds_(f.numbers("wilds")),
        reels_(f.numbers("reels")),
        freeOneIn_(f.real("freeOneIn")),
        meter_(f.meter({name, true, "gauge"})) {
    if (targets_.empty() || steps_.empty() || wilds_.empty() || reels_.empty())
      f.fail("targets", "is needed, as are steps, wilds and reels");
    results = {{kNames[kMid]}, {kNames[kRandom]}, {kNames[kStacked]}};
  }

  void shape(Turn& t) const override {
    const Cells pumpkins = t.cellsWith({scatter_});
    if (!t.free()) {
      if (fillGauge(t, countOf(pumpkins))) startFeature(t, pumpkins);
      return;
    }
    t.state(pumpkins, kFull);
    t.turn(pumpkins, wildScatter_);
    if (pumpkins && t.chance(freeOneIn_ / countOf(pumpkins))) startFeature(t, pumpkins);
  }

  void landed(Turn& t) const override {
    if (t.result.happened(kNames[kStacked]))
      for (Pay& pay : t.result.pays)
        if (pay.line >= 0) t.multiply(pay, 2);
    if (t.free())
      addSpins(t);
    else if (t.result.wonSpins > 0)
      t.meter(meter_) = 0;
  }

  void spell(Answer& a) const override {
    Numbers extras(2 + a.result.symbols.size());
    if (const Event* gauge = a.result.event(name)) extras[1] = gauge->number;
    for (int kind = 0; kind < kKinds; ++kind)
      if (const Event* e = a.result.happened(kNames[kind])) {
        extras[0] = kind + 1;
        for (const int cell : listOf(e->cells)) extras[2 + cell] = e->number;
      }
    a.append("extras", extras);
  }

 private:
  static int64_t oneOf(Turn& t, const Numbers& list) { return list[t.below(std::ssize(list))]; }

  // True: it is full, and starts again. Beside a jackpot it waits for the next pumpkin.
  bool fillGauge(Turn& t, int pumpkins) const {
    int64_t& gauge = t.meter(meter_);
    for (int i = 0; i < pumpkins; ++i) gauge = std::min(gauge + oneOf(t, steps_), kFull);
    if (pumpkins > 0 && t.eager() && t.chance(2)) gauge = kFull;
    t.state(0, gauge);
    if (pumpkins == 0 || gauge < kFull || t.result.jackpotsWon != 0) return false;
    gauge = 0;
    return true;
  }

  // Pumpkins stay where they are.
  void startFeature(Turn& t, Cells pumpkins) const {
    size_t kind = t.draw(kinds_);
    Symbol into = wild_;
    Cells cells = 0;
    if (kind == kMid) {
      into = oneOf(t, targets_);
      cells = t.cellsWith(mids_) & ~t.cellsWith({into});
    } else if (kind == kStacked) {
      const Cells tops = (cellBit(t.machine.reels) - 1) & ~t.reelsOf(pumpkins);
      cells = t.reelsOf(t.someOf(tops, oneOf(t, reels_)));
    }
    if (cells == 0) kind = kRandom, into = wild_, cells = t.someOf(t.plainCells(), oneOf(t, wilds_));
    t.turn(cells, into);
    t.report(kNames[kind], cells, into);
  }

  // Wild pumpkins still count as scatters.
  void addSpins(Turn& t) const {
    const Cells pumpkins = t.cellsWith({wildScatter_});
    const auto& more = t.machine.rules().scatterMore;
    const size_t count = std::min<size_t>(countOf(pumpkins), more.size());
    if (count == 0 || more[count - 1] == 0) return;
    t.addSpins(more[count - 1]);
    t.pay(t.machine.rules().scatterLine, pumpkins, 0);
  }

  Symbol scatter_, wildScatter_, wild_;
  Symbols mids_, targets_;
  Numbers steps_, kinds_, wilds_, reels_;  // of steps, wilds and reels one entry is drawn
  double freeOneIn_;                       // pumpkins for one feature in free spins
  int meter_;
};

const Listed<Pumpkins> kPumpkins{"ghostTrainPumpkins"};

}  // namespace
}  // namespace odds
