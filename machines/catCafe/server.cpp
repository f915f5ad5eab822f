// Three or more bells multiply all wins, and may start a series in which every wild multiplies its line.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

// Each bell after the second draws a multiplier. The answer lists them after the series' own, which is 0 without one.
class Bells : public Mechanic {
 public:
  explicit Bells(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        times_(f.numbers("times")),
        weights_(f.weights("weights", times_.size())),
        wild_(f.symbol("wild")),
        freeWilds_(f.symbols("freeWilds")),
        freeWeights_(f.weights("freeWeights", freeWilds_.size())),
        freeOneIn_(f.real("freeOneIn")),
        spins_(f.number("spins")) {
    if (times_.empty()) f.fail("times", "is missing");
    if (freeWilds_.empty()) f.fail("freeWilds", "is missing");
    results.push_back({kSeries});
  }

  void shape(Turn& t) const override {
    if (!t.free()) return;
    t.put(t.cellsWith({wild_}), freeWilds_.at(t.series.note - kLeastTimes));
  }

  void landed(Turn& t) const override {
    if (t.free()) t.state().prizes = {t.series.note};
    const Cells bells = trigger_.fires(t).value_or(0);
    if (!bells) return;
    if (!t.free() && t.chance(freeOneIn_)) {
      t.series.note = kLeastTimes + static_cast<int64_t>(t.draw(freeWeights_));
      t.addSpins(spins_);
      t.report(kSeries, bells, t.series.note);
    }
    Event& event = t.report(bells, countOf(bells));
    event.prizes = {t.series.note};
    int64_t sum = 0;
    for (int bell = 2; bell < countOf(bells); ++bell) sum += event.values.emplace_back(times_[t.draw(weights_)]);
    for (Pay& pay : t.result.pays) {
      pay.extra["ori"] = pay.pay;  // what the sill shows before the bells multiply it: the wilds' share is in it
      t.multiply(pay, sum);
    }
  }

  void spell(Answer& a) const override {
    const Event* event = a.result.event(name);
    if (!event) return;
    a.append("freewheel", event->prizes);
    a.append("freewheel", event->values);
  }

 private:
  static constexpr char kSeries[] = "cats";  // its number is what the wilds multiply by
  static constexpr int64_t kLeastTimes = 2;  // of the first of `freeWilds`; each next one has one more

  Trigger trigger_;
  Numbers times_, weights_;
  Symbol wild_;
  Symbols freeWilds_;
  Numbers freeWeights_;
  double freeOneIn_;
  int64_t spins_;
};

const Listed<Bells> kBells{"catCafeBells"};

}  // namespace
}  // namespace odds
