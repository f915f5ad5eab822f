// Now and then the dragon lays a clutch: some reels stop with two eggs each. The strips alone would hardly ever show
// the highest numbers.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Clutch : public Mechanic {
 public:
  explicit Clutch(const Figures& f)
      : Mechanic(f), trigger_(f), egg_(f.symbol("egg")), blank_(f.symbol("blank")), counts_(f.numbers("counts")) {
    if (counts_.empty()) f.fail("counts", "is missing");
    weights_ = f.weights("weights", counts_.size());
  }

  void shape(Turn& t) const override {
    if (!trigger_.fires(t)) return;
    constexpr int kRows = 5;  // with the two that only peep in
    const int reels = t.machine.reels;
    const int64_t count = counts_[t.draw(weights_)];
    for (const int reel : listOf(t.someOf(cellBit(reels) - 1, count)))
      for (int row = 0; row < kRows; ++row) t.put(cellBit(row * reels + reel), row % 2 == 1 ? egg_ : blank_);
    t.report(t.cellsWith({egg_}), count);
  }

 private:
  Trigger trigger_;
  Symbol egg_, blank_;
  Numbers counts_, weights_;
};

const Listed<Clutch> kClutch{"emberHoardClutch"};

}  // namespace
}  // namespace odds
