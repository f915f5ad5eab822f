// The bonus wheel of a spin that wins free spins: jackpots, each at most once, until it stops on a number of spins.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class KegWheel : public Mechanic {
 public:
  explicit KegWheel(const Figures& f) : Mechanic(f), trigger_(f), prizes_(f), weights_(f.numbers("weights")) {
    for (const Figures& row : f.objects("rows")) {
      rows_.push_back(row.numbers("spins"));
      if (rows_.back().size() != weights_.size()) row.fail("spins", "needs one number for each weight");
    }
    if (rows_.empty()) f.fail("rows", "is empty");
    if (prizes_.all.back().jackpot >= 0 || prizes_.weights.back() == 0) f.fail("prizes", "must end with the spins");
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> keys = trigger_.fires(t);
    if (!keys) return;
    Event& event = t.report(*keys);
    Numbers left = prizes_.weights;
    for (size_t i = prizes_.draw(t, left); prizes_.all[i].jackpot >= 0; i = prizes_.draw(t, left)) {
      prizes_.give(t, prizes_.all[i], event);
      left[i] = 0;
      ++event.number;
    }
    const int row = std::clamp(countOf(*keys) - kLeastKeys, 0, static_cast<int>(rows_.size()) - 1);
    t.result.wonSpins = static_cast<int>(rows_[row][t.draw(weights_)]);
  }

 private:
  static constexpr int kLeastKeys = 3;
  Trigger trigger_;
  Prizes prizes_;
  Numbers weights_;            // of a row's numbers
  std::vector<Numbers> rows_;  // free spins for three, four and five keys
};

const Listed<KegWheel> kKegWheel{"amberCellarWheel"};

}  // namespace
}  // namespace odds
