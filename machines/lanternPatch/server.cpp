// The bonus: the pumpkins give a number of wheel spins, perhaps doubled; in free spins the total is multiplied again.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class PumpkinWheel : public Mechanic {
 public:
  explicit PumpkinWheel(const Figures& f) : Mechanic(f), trigger_(f), prizes_(f) {
    for (const Figures& find : f.objects("finds")) {
      finds_.push_back({find.count("number"), find.count("spins"), find.count("times", 1)});
      weights_.push_back(find.count("weight", 1));
      if (finds_.back().spins == 0) find.fail("spins", "must be at least 1");
    }
    if (finds_.empty()) f.fail("finds", "is empty");
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> lanterns = trigger_.fires(t);
    if (!lanterns) return;
    const Find& find = finds_[t.draw(weights_)];
    Event& event = t.report(*lanterns, find.number);
    for (int64_t i = 0; i < find.spins; ++i) {
      prizes_.give(t, prizes_.all[prizes_.draw(t)], event);
      event.prizes.back() *= find.times;
    }
    // Unlike `Turn::multiply`, this multiplies a jackpot too.
    Pay& pay = t.result.pays.back();
    pay.before = event.coins = pay.pay *= find.times * (t.free() ? t.series.times : 1);
  }

 private:
  struct Find {
    int64_t number, spins, times;
  };
  Trigger trigger_;
  Prizes prizes_;
  std::vector<Find> finds_;
  Numbers weights_;
};

const Listed<PumpkinWheel> kPumpkinWheel{"lanternPatchWheel"};

}  // namespace
}  // namespace odds
