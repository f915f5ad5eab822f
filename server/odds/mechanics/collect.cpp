// Symbols that are counted through a series. Each count that is reached gives its prize, and from the next spin on
// may turn symbols into another.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class Collect : public Mechanic {
 public:
  explicit Collect(const Figures& f) : Mechanic(f), trigger_(f), prizes_(f), lands_(f.flag("lands")) {
    for (const Figures& step : f.objects("prizes")) {
      turns_.push_back({step.symbols("from"), step.has("from") ? step.symbol("into") : 0});
    }
    onlyInFreeSpins();
  }

  void shape(Turn& t) const override {
    Kept& kept = t.memory<Kept>();
    kept.landed = trigger_.fires(t).value_or(0);
    for (size_t i = 0; i < turns_.size(); ++i) {
      const Cells cells = kept.count >= prizes_.all[i].count ? t.cellsWith(turns_[i].from) : 0;
      lands_ ? t.put(cells, turns_[i].into) : t.turn(cells, turns_[i].into);
    }
  }

  // The event's number is the count so far.
  void landed(Turn& t) const override {
    Kept& kept = t.memory<Kept>();
    const int64_t before = kept.count;
    kept.count += countOf(kept.landed);
    t.state(kept.landed, kept.count);
    for (const Prize& prize : prizes_.all) {
      if (before < prize.count && prize.count <= kept.count) prizes_.give(t, prize, t.report(kept.landed, kept.count));
    }
  }

 private:
  struct Kept {
    int64_t count = 0;
    Cells landed = 0;
  };
  struct Change {
    Symbols from;
    Symbol into;
  };
  Trigger trigger_;
  Prizes prizes_;
  std::vector<Change> turns_;  // one for each prize
  bool lands_;
};

const Listed<Collect> kCollect{"collect"};

}  // namespace
}  // namespace odds
