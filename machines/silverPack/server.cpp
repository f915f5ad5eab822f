// The moons of the free spins: each that lands is kept, and on the last spin each turns a cell into a wild.
#include <algorithm>

#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Moons : public Mechanic {
 public:
  explicit Moons(const Figures& f)
      : Mechanic(f), moon_(f.symbol("symbol")), wild_(f.symbol("into")), most_(f.count("most")) {
    onlyInFreeSpins();
  }

  void shape(Turn& t) const override {
    int64_t& lit = t.memory<int64_t>();
    if (!t.lastFreeSpin()) {
      lit = std::min(most_, lit + countOf(t.cellsWith({moon_})));
      t.state(0, lit);
    } else if (const Cells cells = t.someOf(t.window() & ~t.wilds(), lit)) {
      t.turn(cells, wild_);
      t.report(cells, countOf(cells));
    } else {
      t.state();
    }
  }

 private:
  Symbol moon_, wild_;
  int64_t most_;
};

const Listed<Moons> kMoons{"silverPackMoons"};

}  // namespace
}  // namespace odds
