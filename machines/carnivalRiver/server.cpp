// Wilds on two or three reels fill and hold them for a respin; a wild on a further reel brings one more. The answers
// count the respins as free spins, below ten.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Fever : public Mechanic {
 public:
  explicit Fever(const Figures& f) : Mechanic(f), wild_(f.symbols("wild")), scatters_(f.symbols("scatter")) {
    if (wild_.size() != 1) f.fail("wild", "must name one symbol");
  }

  void shape(Turn& t) const override {
    Held& held = t.memory<Held>();
    if (t.result.respins > 0) t.put(held.cells, wild_.front());
    const Cells reels = t.reelsOf(t.wilds());
    const bool opens = countOf(reels) >= kLeastReels * t.machine.rows && countOf(t.cellsWith(scatters_)) < kSeries;
    held.grew = t.result.respins > 0 ? reels != held.cells : opens;
    if (!held.grew) return;
    held.cells = reels;
    t.turn(reels, wild_.front());
  }

  void landed(Turn& t) const override {
    const Held& held = t.memory<Held>();
    if (!held.grew) return;
    if (t.result.respins == 0) t.report(held.cells, countOf(held.cells) / t.machine.rows);
    t.respin();
  }

  void spell(Answer& a) const override {
    const Result& r = a.result;
    if (r.respin == 0 && r.respins == 0) return;
    a.set("respin", r.respin);
    a.set("freespin", r.respins + r.respin);
    a.set("freeindx", r.respins);
  }

 private:
  static constexpr int kLeastReels = 2, kSeries = 3;  // so many scatters win free spins, and are not covered
  struct Held {
    Cells cells = 0;
    bool grew = false;  // in this result
  };
  Symbols wild_, scatters_;
};

const Listed<Fever> kFever{"carnivalRiverFever"};

}  // namespace
}  // namespace odds
