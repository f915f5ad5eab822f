// The compasses that win a series, and all that land in it, are wilds from the next spin on.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Compasses : public Mechanic {
 public:
  explicit Compasses(const Figures& f) : Mechanic(f), symbols_(f.symbols("symbols")), into_(f.symbols("into")) {
    if (into_.size() != 1) f.fail("into", "needs one symbol");
    results = {{name, true}};
  }

  void shape(Turn& t) const override {
    if (t.free()) t.put(t.memory<Cells>(), into_.front());
  }

  // The event's cells are all that stick, its number is that of the new ones.
  void landed(Turn& t) const override {
    if (!t.free() && t.result.wonSpins == 0) return;
    const Cells fresh = t.cellsWith(symbols_), stuck = t.memory<Cells>() |= fresh;
    t.free() && fresh ? t.report(stuck, countOf(fresh)) : t.state(stuck);
  }

 private:
  Symbols symbols_, into_;
};

const Listed<Compasses> kCompasses{"northernSailsSticky"};

}  // namespace
}  // namespace odds
