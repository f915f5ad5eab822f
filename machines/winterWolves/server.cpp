// Winter Wolves: a middle reel full of wolves holds all wolves for one respin, in which the wild ones are chained.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class WolfRespin : public Mechanic {
 public:
  explicit WolfRespin(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        holds_(f.symbols("holds")),
        loose_(f.symbol("loose")),
        chained_(f.symbol("chained")),
        strips_(f.strips("strips")) {
    if (strips_.empty()) f.fail("strips", "is missing");
  }

  void shape(Turn& t) const override {
    if (t.result.respins == 0) return;
    t.roll(strips_);
    t.hold(t.memory<Cells>());
    t.put(t.cellsWith({loose_}), chained_);
  }

  // Also in a free spin that wins more spins.
  void landed(Turn& t) const override {
    if (t.result.respins > 0) return void(t.state(t.memory<Cells>()));
    if (!trigger_.fires(t)) return;
    t.report(t.memory<Cells>() = t.cellsWith(holds_), 1);
    t.respin();
  }

 private:
  Trigger trigger_;
  Symbols holds_;
  Symbol loose_, chained_;
  Strips strips_;
};

const Listed<WolfRespin> kWolfRespin{"winterWolvesRespin"};

}  // namespace
}  // namespace odds
