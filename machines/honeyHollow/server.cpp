// Reports the reels that land full of one symbol in free spins, so that they can be counted and asked for by name.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class FullReels : public Mechanic {
 public:
  explicit FullReels(const Figures& f) : Mechanic(f), symbols_(f.symbols("symbol")) { onlyInFreeSpins(); }

  void shape(Turn& t) const override {
    const Cells full = t.window() & ~t.reelsOf(t.window() & ~t.cellsWith(symbols_));
    if (full) t.report(full, countOf(full) / countOf(t.reel(0)));
  }

 private:
  Symbols symbols_;
};

const Listed<FullReels> kFullReels{"honeyHollowFullReels"};

}  // namespace
}  // namespace odds
