// Picks, wheels, dice and side reels: one or several prizes by weight. What the player touches changes nothing.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class Pick : public Mechanic {
 public:
  explicit Pick(const Figures& f)
      : Mechanic(f), trigger_(f), prizes_(f), draws_(f.numbers("draws")), once_(f.flag("once")) {
    if (draws_.empty()) draws_ = {1};
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> cells = trigger_.fires(t);
    if (!cells) return;
    Event& event = t.report(*cells);
    Numbers weights = prizes_.weights;
    int64_t left = forCount(draws_, std::max(1, countOf(*cells)));
    for (; left > 0 && event.values.size() < kMaxDraws && std::ranges::max(weights) > 0; --left) {
      const size_t drawn = prizes_.draw(t, weights);
      const Prize& prize = prizes_.all[drawn];
      prizes_.give(t, prize, event);
      event.number = prize.value;
      left += prize.again;
      if (once_) weights[drawn] = 0;
    }
  }

 private:
  static constexpr size_t kMaxDraws = 50;
  Trigger trigger_;
  Prizes prizes_;
  Numbers draws_;  // by the number of cells that set it off
  bool once_;      // no prize comes twice
};

const Listed<Pick> kPick{"pick"};

}  // namespace
}  // namespace odds
