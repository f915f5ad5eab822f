// Symbols that spread: over their reel, as a stack does that is nudged into view; up or down it; or to their
// neighbours.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Grow : public Mechanic {
 public:
  explicit Grow(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        over_(f.word("over", {"reel", "up", "down", "around"})),
        into_(f.symbols("into")),
        lands_(f.flag("lands")),
        winning_(f.flag("onlyToWin")) {
    if (trigger_.symbols.empty()) f.fail("symbols", "is missing");
  }

  void shape(Turn& t) const override {
    const Cells seeds = trigger_.fires(t).value_or(0);
    if (!seeds) return;
    const Symbols symbols = t.result.symbols, turned = t.result.turned;
    Cells grown = 0;
    for (const int seed : listOf(seeds)) {
      const Cells cells = reach(t, seed) & t.window() & ~seeds & ~scattersOn(t.machine, t.result.screen());
      const Symbol id = into_.empty() ? t.at(seed) : into_.front();
      lands_ ? t.put(cells, id) : t.turn(cells, id);
      grown |= cells;
    }
    const auto helped = [&](const Pay& p) { return p.line >= 0 && p.cells & grown; };
    if (grown && (!winning_ || std::ranges::any_of(judge(t.machine, t.stake, t.result.screen()).pays, helped))) {
      t.report(grown, countOf(seeds));
    } else {
      t.result.symbols = symbols, t.result.turned = turned;
    }
  }

 private:
  Cells reach(const Turn& t, int seed) const {
    const int reels = t.machine.reels;
    const Cells reel = t.reel(seed % reels), above = cellBit(seed) - 1;
    if (over_ != "around") return over_ == "reel" ? reel : over_ == "up" ? reel & above : reel & ~above;
    Cells near = 0;
    for (const int cell : listOf(t.window())) {
      if (std::abs(cell % reels - seed % reels) < 2 && std::abs(cell / reels - seed / reels) < 2) near |= cellBit(cell);
    }
    return near;
  }

  Trigger trigger_;
  std::string over_;
  Symbols into_;
  bool lands_, winning_;
};

const Listed<Grow> kGrow{"grow"};

}  // namespace
}  // namespace odds
