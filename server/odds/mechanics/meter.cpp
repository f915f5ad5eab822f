// A meter that symbols fill, from visit to visit. It happens, and starts again, when it is full; or, with a chance of
// its own, at any height. That one is only for show, and so all bets share it.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Meter : public Mechanic {
 public:
  explicit Meter(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        step_(f.count("step", 1)),
        full_(f.number("full")),
        burst_(f.real("burstOneIn")),
        meter_(f.meter({name, burst_ == 0, f.text("member")})) {
    if (full_ < 1) f.fail("full", "must be above 0");
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> cells = trigger_.fires(t);
    if (!cells) return;
    const int count = std::max(1, countOf(*cells));
    int64_t& meter = t.meter(meter_);
    meter = std::min(meter + step_ * count, full_);
    const bool happens = burst_ > 0 ? t.chance(burst_ / count) : meter == full_ || (t.eager() && t.chance(2));
    if (happens) {
      t.report(*cells, full_);
      meter = 0;
    } else {
      t.state(*cells, meter);
    }
  }

 private:
  Trigger trigger_;
  int64_t step_, full_;
  double burst_;  // once in so many symbols
  int meter_;
};

const Listed<Meter> kMeter{"meter"};

}  // namespace
}  // namespace odds
