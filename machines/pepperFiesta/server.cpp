// The chilli field: a prize for each chilli on the reels and for each that ripens after them, the jackpot at most once.
#include <algorithm>

#include "server/odds/prizes.h"

namespace odds {
namespace {

class ChilliField : public Mechanic {
 public:
  explicit ChilliField(const Figures& f) : Mechanic(f), trigger_(f), prizes_(f), more_(f.numbers("more")) {
    if (more_.empty()) f.fail("more", "is empty");
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> chillies = trigger_.fires(t);
    if (!chillies || t.reelsOf(*chillies) != t.reelsOf(trigger_.area)) return;  // one on each of its reels
    const int count = std::min(countOf(*chillies) + static_cast<int>(t.draw(more_)), countOf(t.window()));
    Event& event = t.report(*chillies, count);
    Numbers weights = prizes_.weights;
    for (int i = 0; i < count; ++i) {
      const size_t drawn = prizes_.draw(t, weights);
      prizes_.give(t, prizes_.all[drawn], event);
      if (prizes_.all[drawn].jackpot >= 0) weights[drawn] = 0;
    }
  }

 private:
  Trigger trigger_;
  Prizes prizes_;
  Numbers more_;  // weights of 0, 1, 2 … further chillies
};

const Listed<ChilliField> kChilliField{"pepperFiestaField"};

}  // namespace
}  // namespace odds
