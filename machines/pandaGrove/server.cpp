// A reel full of golden pandas stays wild for one to three respins, and multiplies the lines of all of them: twice in
// a series of one, three times in a longer one. The answers spell the respins as free spins with "numwheel" 21.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class PandaRespins : public Mechanic {
 public:
  explicit PandaRespins(const Figures& f)
      : Mechanic(f),
        wilds_(f.symbols("wild")),
        reel_(static_cast<int>(f.count("reel", 2))),
        weights_(f.weights("weights", kMaxRespins)),
        strips_(f.strips("strips")) {
    if (wilds_.size() != 1) f.fail("wild", "must name one symbol");
    results.push_back({"multiplier"});
  }

  void begin(Series& series) const override {
    if (series.note == kRespinSeries) series.strips = &strips_;
  }

  void shape(Turn& t) const override {
    if (respinning(t)) t.put(t.reel(reel_), wilds_.front());
  }

  void landed(Turn& t) const override {
    const Cells reel = t.reel(reel_);
    int64_t spins = t.series.spins;
    if (respinning(t)) {
      t.state(reel, spins);
    } else if (!t.free() && t.result.wonSpins == 0 && (t.cellsWith(wilds_) & reel) == reel) {
      spins = static_cast<int64_t>(t.draw(weights_)) + 1;
      t.addSpins(spins);
      t.series.note = kRespinSeries;
      t.report(reel, spins);
      t.report("multiplier", reel, factorOf(spins));
    } else {
      return;
    }
    for (Pay& pay : t.result.pays)
      if (pay.line >= 0 && pay.cells & reel) t.multiply(pay, factorOf(spins));
  }

  void spell(Answer& a) const override {
    if (a.result.event(name)) a.set("numwheel", kRespinSeries);
  }

 private:
  static constexpr int kRespinSeries = 21, kMaxRespins = 3;
  static int64_t factorOf(int64_t spins) { return spins == 1 ? 2 : 3; }
  static bool respinning(const Turn& t) { return t.free() && t.series.note == kRespinSeries; }

  Symbols wilds_;
  int reel_;
  Numbers weights_;  // of 1, 2 and 3 respins
  Strips strips_;    // without scatters: respins win no free spins
};

const Listed<PandaRespins> kPandaRespins{"pandaGroveRespins"};

}  // namespace
}  // namespace odds
