// A prize by the number of a symbol anywhere on the reels: the one with the highest count that is reached.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class Count : public Mechanic {
 public:
  explicit Count(const Figures& f) : Mechanic(f), trigger_(f), prizes_(f) {
    if (!std::ranges::is_sorted(prizes_.all, {}, &Prize::count) || prizes_.all.front().count < 1) {
      f.fail("prizes", "need rising counts");
    }
  }

  void landed(Turn& t) const override {
    const Cells cells = trigger_.fires(t).value_or(0);
    const auto beyond = std::ranges::upper_bound(prizes_.all, countOf(cells), {}, &Prize::count);
    if (beyond != prizes_.all.begin()) prizes_.give(t, beyond[-1], t.report(cells, beyond[-1].value));
  }

 private:
  Trigger trigger_;
  Prizes prizes_;
};

const Listed<Count> kCount{"count"};

}  // namespace
}  // namespace odds
