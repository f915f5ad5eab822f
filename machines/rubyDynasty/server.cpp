// Ruby Dynasty: a bonus symbol carries one, two or three rubies, and their sum wins a jackpot.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class Rubies : public Mechanic {
 public:
  explicit Rubies(const Figures& f)
      : Mechanic(f), carrying_{f.symbols("one"), f.symbols("two"), f.symbols("three")}, prizes_(f) {}

  void landed(Turn& t) const override {
    Cells cells{};
    int rubies = 0, each = 0;
    for (const Symbols& symbols : carrying_) {
      const Cells found = t.cellsWith(symbols);
      rubies += ++each * countOf(found);
      cells |= found;
    }
    const Prize* won = nullptr;
    for (const Prize& prize : prizes_.all)
      if (prize.count <= rubies) won = &prize;
    if (won) prizes_.give(t, *won, t.report(cells, won->count));
  }

 private:
  Symbols carrying_[3];
  Prizes prizes_;  // by rising count
};

const Listed<Rubies> kRubies{"rubyDynastyRubies"};

}  // namespace
}  // namespace odds
