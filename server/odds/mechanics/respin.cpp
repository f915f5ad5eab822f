// Holds symbols or their reels and spins the rest again: so many times, or for as long as new ones land.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Respin : public Mechanic {
 public:
  explicit Respin(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        holds_(f.has("holds") ? f.symbols("holds") : trigger_.symbols),
        strips_(f.strips("strips")),
        spins_(f.count("spins", 1)),
        whole_(f.flag("wholeReels")),
        renew_(f.flag("renew")),
        pays_(f.word("pays", {"each", "last", "first"})) {
    if (spins_ < 1) f.fail("spins", "must be above 0");
  }

  void shape(Turn& t) const override {
    if (t.result.respins == 0 || t.memory<Held>().left == 0) return;
    if (!strips_.empty()) t.roll(strips_);
    t.hold(t.memory<Held>().cells);
    t.readsLines = pays_ != "first";
  }

  // The event's cells stay for the next result; its number is that of the respins to come.
  void landed(Turn& t) const override {
    const bool first = t.result.respins == 0;
    if (first ? t.result.wonSpins > 0 || t.result.respin > 0 || !trigger_.fires(t) : t.memory<Held>().left == 0) return;
    Held& held = t.memory<Held>();
    const Cells found = t.cellsWith(holds_) & trigger_.area, cells = whole_ ? t.reelsOf(found) : found;
    if (first) {
      held = {cells, spins_};
    } else if (renew_ && cells & ~held.cells) {
      held = {held.cells | cells, spins_};
    } else {
      --held.left;
    }
    if (held.cells == t.window()) held.left = 0;
    first&& held.left > 0 ? t.report(held.cells, held.left) : t.state(held.cells, held.left);
    if (held.left == 0) return;
    t.respin();
    if (pays_ == "last") std::erase_if(t.result.pays, [](const Pay& p) { return p.line >= 0; });
  }

 private:
  struct Held {
    Cells cells = 0;
    int64_t left = 0;
  };
  Trigger trigger_;
  Symbols holds_;
  Strips strips_;
  int64_t spins_;
  bool whole_, renew_;
  std::string pays_;  // which of the results pay their lines
};

const Listed<Respin> kRespin{"respin"};

}  // namespace
}  // namespace odds
