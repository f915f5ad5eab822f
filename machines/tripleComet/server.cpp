// The saucers' prize with the two that were not picked, and the doubled wins of free spins.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class Saucers : public Mechanic {
 public:
  explicit Saucers(const Figures& f) : Mechanic(f), trigger_(f), prizes_(f) {
    if (prizes_.all.size() < kSaucers) f.fail("prizes", "needs one for each saucer");
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> cells = trigger_.fires(t);
    if (!cells) return;
    Event& event = t.report(*cells);
    Numbers weights = prizes_.weights;
    size_t drawn = t.draw(weights);
    prizes_.give(t, prizes_.all[drawn], event);
    event.number = prizes_.all[drawn].value;
    while (event.values.size() < kSaucers) {
      weights[drawn] = 0;
      drawn = t.draw(weights);
      event.values.push_back(prizes_.all[drawn].value);
    }
  }

 private:
  static constexpr size_t kSaucers = 3;
  Trigger trigger_;
  Prizes prizes_;
};

// All but a jackpot.
class Double : public Mechanic {
 public:
  explicit Double(const Figures& f) : Mechanic(f) {
    onlyInFreeSpins();
    results = {{"extra", true}};  // the wheel adds spins
  }

  void landed(Turn& t) const override {
    for (Pay& pay : t.result.pays)
      if (pay.jackpots == 0) t.multiply(pay, 2);
  }
};

const Listed<Saucers> kSaucers{"tripleCometPick"};
const Listed<Double> kDouble{"tripleCometDouble"};

}  // namespace
}  // namespace odds
