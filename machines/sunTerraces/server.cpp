// The sun reel. The highest bet pays a line win fewer times than it costs; the rest buys a multiplier for that win,
// so that all bets give back alike.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class SunReel : public Mechanic {
 public:
  explicit SunReel(const Figures& f)
      : Mechanic(f),
        line_(f.count("fromLine")),
        shares_(f.count("shares")),
        ids_(f.numbers("ids")),
        times_(f.numbers("times")),
        weights_(f.numbers("weights")) {
    if (ids_.size() < 2 || times_.size() != ids_.size() || weights_.size() != ids_.size())
      f.fail("ids", "needs the blank and the multipliers, each with its times and weight");
  }

  void landed(Turn& t) const override {
    const Cells won = t.payingCells();
    if (t.stake.line < line_ || !won) return;
    const size_t drawn = t.draw(weights_);
    for (Pay& pay : t.result.pays) {
      if (pay.line < 0) continue;
      pay.pay = pay.pay / t.stake.line * shares_;
      t.multiply(pay, times_[drawn]);
    }
    Event& event = drawn == 0 ? t.state(won) : t.report(won, times_[drawn]);
    for (int row = 0; row < kRows; ++row) {  // blanks and multipliers alternate
      const bool blank = (row % 2 == kPayRow % 2) == (drawn == 0);
      event.values.push_back(ids_[row == kPayRow ? drawn : blank ? 0 : anyMultiplier(t)]);
    }
  }

  void spell(Answer& a) const override {
    for (const Event& event : a.result.events)
      if (event.name == name) a.append("freewheel", event.values);
  }

 private:
  static constexpr int kRows = 5, kPayRow = 2;

  // Neighbours of the pay row come as often as they would on it.
  size_t anyMultiplier(Turn& t) const { return 1 + t.draw({weights_.begin() + 1, weights_.end()}); }

  int64_t line_, shares_;
  Numbers ids_, times_, weights_;  // the blank first
};

const Listed<SunReel> kSunReel{"sunTerracesReel"};

}  // namespace
}  // namespace odds
