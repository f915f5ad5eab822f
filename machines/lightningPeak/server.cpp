// Now and then lightning makes a whole reel one of several wilds, each with its multiplier, if that wins a line.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Lightning : public Mechanic {
 public:
  explicit Lightning(const Figures& f)
      : Mechanic(f),
        reel_(f.count("reel")),
        oneIn_(f.count("oneIn")),
        freeOneIn_(f.count("freeOneIn")),
        wilds_(f.symbols("wilds")),
        times_(f.numbers("times")),
        weights_(f.weights("weights", wilds_.size())) {
    if (reel_ >= f.machine().reels) f.fail("reel", "is no reel of the machine");
    if (wilds_.empty() || times_.size() != wilds_.size()) f.fail("times", "needs one factor for each wild");
  }

  void shape(Turn& t) const override {
    if (t.chance(t.free() ? freeOneIn_ : oneIn_)) t.turn(t.reel(reel_), wilds_[t.draw(weights_)]);
  }

  void landed(Turn& t) const override {
    if (t.result.turned.empty()) return;
    const Cells struck = t.reel(reel_);
    if (!(t.payingCells() & struck)) return t.result.turned.clear();
    const Symbol wild = t.at(std::countr_zero(struck));
    const int64_t times = times_[std::ranges::find(wilds_, wild) - wilds_.begin()];
    for (Pay& pay : t.result.pays) {
      if (pay.line >= 0 && pay.cells & struck) t.multiply(pay, times);
    }
    t.report(struck, wild);
  }

  void spell(Answer& a) const override {
    const Event* strike = a.result.happened(name);
    a.append("freewheel", {a.result.wonSpins, 0, 0, 0, 0, strike ? strike->number : 0});
  }

 private:
  int64_t reel_, oneIn_, freeOneIn_;
  Symbols wilds_;
  Numbers times_, weights_;
};

const Listed<Lightning> kLightning{"lightningPeakLightning"};

}  // namespace
}  // namespace odds
