// Scatters that count only on neighbouring reels from the left; the more reels, the more free spins.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class ScatterChain : public Mechanic {
 public:
  explicit ScatterChain(const Figures& f) : Mechanic(f), symbols_(f.symbols("symbols")), spins_(f.numbers("spins")) {
    if (std::ssize(spins_) != f.machine().reels) f.fail("spins", "needs one number for each length of the chain");
    results.push_back({"extra", true});  // they add spins to a series too
  }

  void landed(Turn& t) const override {
    const Cells scatters = t.cellsWith(symbols_);
    Cells chain = 0;
    int reels = 0;
    while (reels < t.machine.reels && scatters & t.reel(reels)) chain |= scatters & t.reel(reels++);
    const int64_t spins = reels > 0 ? spins_[reels - 1] : 0;
    if (spins == 0) return;
    t.pay(Pay::Scatters, chain, 0);  // tells the game which cells won
    t.addSpins(spins);
    t.report(chain, spins);
  }

 private:
  Symbols symbols_;
  Numbers spins_;
};

const Listed<ScatterChain> kScatterChain{"fortunePotKeys"};

}  // namespace
}  // namespace odds
