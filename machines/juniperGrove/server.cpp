// Juniper Grove: two or more reels with a bottle are locked for one respin; those that show one after it win free
// spins.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class BottleRespin : public Mechanic {
 public:
  explicit BottleRespin(const Figures& f) : Mechanic(f), bottles_(f.symbols("symbols")), spins_(f.numbers("spins")) {
    if (spins_.empty()) f.fail("spins", "is missing");
    results.push_back({"extra", true});
  }

  void shape(Turn& t) const override {
    if (t.result.respins > 0) t.hold(t.memory<Cells>());
  }

  void landed(Turn& t) const override {
    const Cells bottles = t.cellsWith(bottles_), locked = t.reelsOf(bottles);
    const size_t reels = countOf(locked) / countOf(t.reel(0));
    if (reels < 2) return;
    if (t.result.respins == 0 && locked != t.window()) {
      t.report(t.memory<Cells>() = locked, 1);
      return t.respin();
    }
    const int64_t spins = spins_[std::min(reels, spins_.size()) - 1];
    if (spins == 0) return;
    t.pay(Pay::Scatters, bottles, 0);  // tells the game which cells won
    t.addSpins(spins);
  }

 private:
  Symbols bottles_;
  Numbers spins_;  // for 1, 2, 3 … reels
};

const Listed<BottleRespin> kBottleRespin{"juniperGroveBottles"};

}  // namespace
}  // namespace odds
