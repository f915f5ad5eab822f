// Enough wilds hold their reels for a respin, whose lines pay times their number. A wild on one more reel brings
// another respin.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class WildRespins : public Mechanic {
 public:
  explicit WildRespins(const Figures& f) : Mechanic(f), atLeast_(f.number("wilds")), strips_(f.strips("strips")) {
    if (strips_.empty()) f.fail("strips", "is missing");
    inRespins = true;
    results.push_back({"again"});
  }

  void shape(Turn& t) const override {
    if (t.result.respins == 0) return;
    t.roll(strips_);
    t.hold(t.reelsOf(t.memory<Held>().wilds));
  }

  void landed(Turn& t) const override {
    Cells& held = t.memory<Held>().wilds;
    const Cells wilds = t.wilds();
    const bool first = t.result.respins == 0;
    if (!first)
      for (Pay& pay : t.result.pays) t.multiply(pay, countOf(held));
    // The game cannot announce free spins and a respin with one result.
    if (first ? t.result.wonSpins > 0 || countOf(wilds) < atLeast_ : wilds == held) return;
    held = wilds;
    first ? t.report(wilds, countOf(wilds)) : t.report("again", wilds, countOf(wilds));
    t.respin();
  }

 private:
  struct Held {
    Cells wilds = 0;
  };
  int64_t atLeast_;
  Strips strips_;
};

const Listed<WildRespins> kWildRespins{"desertWellsRespin"};

}  // namespace
}  // namespace odds
