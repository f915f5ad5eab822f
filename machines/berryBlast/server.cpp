// In a free spin every raspberry counts as a wild; enough of them still add spins.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Burst : public Mechanic {
 public:
  explicit Burst(const Figures& f)
      : Mechanic(f), trigger_(f), into_(f.symbols("into")), atLeast_(f.number("spinsFrom")), spins_(f.number("spins")) {
    if (into_.size() != 1) f.fail("into", "needs one symbol");
    onlyInFreeSpins();
    results.push_back({"extra", true});
  }

  void shape(Turn& t) const override {
    const Cells cells = trigger_.fires(t).value_or(0);
    if (!cells) return;
    t.turn(cells, into_.front());
    t.report(cells, countOf(cells));
    if (countOf(cells) >= atLeast_) t.addSpins(spins_);
  }

 private:
  Trigger trigger_;
  Symbols into_;
  int64_t atLeast_, spins_;
};

const Listed<Burst> kBurst{"berryBlastBurst"};

}  // namespace
}  // namespace odds
