// Wilds are counted through a series. Each milestone draws a toy, now and then two, that is wild from the next spin on
// and is then counted too. Every free spin tells the mask of these toys.
#include <numeric>

#include "server/odds/mechanic.h"

namespace odds {
namespace {

class GiftBoxes : public Mechanic {
 public:
  explicit GiftBoxes(const Figures& f)
      : Mechanic(f),
        wild_(f.symbol("into")),
        toys_(f.symbols("toys")),
        weights_(f.numbers("weights")),
        milestones_(f.numbers("milestones")),
        twinsOneIn_(f.number("twinsOneIn")) {
    if (weights_.size() != toys_.size()) f.fail("weights", "needs one for each toy");
    if (toys_.size() < 2 * milestones_.size()) f.fail("toys", "needs two for each milestone");
    onlyInFreeSpins();
    results.push_back({"twins", true});
  }

  void shape(Turn& t) const override { t.turn(t.cellsWith(t.memory<Kept>().won), wild_); }

  // The event's number is the milestone, its value the mask.
  void landed(Turn& t) const override {
    Kept& kept = t.memory<Kept>();
    const Cells wilds = t.wilds();
    const int64_t before = std::exchange(kept.count, kept.count + countOf(wilds));
    int64_t reached = 0;
    for (const int64_t milestone : milestones_) {
      if (before < milestone && milestone <= kept.count) reached = milestone;
    }
    if (reached > 0) drawToy(t, kept.won);
    const bool twins = reached > 0 && t.chance(static_cast<double>(twinsOneIn_));
    if (twins) drawToy(t, kept.won);
    Event& event = reached > 0 ? t.report(wilds, reached) : t.state(wilds);
    event.values = {std::accumulate(kept.won.begin(), kept.won.end(), int64_t{0})};
    if (twins) t.report("twins", wilds, reached);  // last: the first event tells the mask
  }

 private:
  struct Kept {
    int64_t count = 0;
    Symbols won;
  };

  void drawToy(Turn& t, Symbols& won) const {
    Symbols left;
    Numbers weights;
    for (size_t i = 0; i < toys_.size(); ++i) {
      if (std::ranges::count(won, toys_[i]) > 0) continue;
      left.push_back(toys_[i]);
      weights.push_back(weights_[i]);
    }
    won.push_back(left[t.draw(weights)]);
  }

  Symbol wild_;
  Symbols toys_;
  Numbers weights_, milestones_;
  int64_t twinsOneIn_;
};

const Listed<GiftBoxes> kGiftBoxes{"toyWorkshopBoxes"};

}  // namespace
}  // namespace odds
