// Scatters that win only when they fill a pay line; a spin wins once, however many lines they fill.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class ScatterLine : public Mechanic {
 public:
  explicit ScatterLine(const Figures& f) : Mechanic(f), symbols_(f.symbols("symbols")), spins_(f.count("spins")) {
    results.push_back({"extra", true});  // they add spins to a series too
  }

  void landed(Turn& t) const override {
    const Cells scatters = t.cellsWith(symbols_);
    for (const auto& line : t.machine.lines) {
      Cells cells = 0;
      for (const int cell : line) cells |= cellBit(cell);
      if ((cells & scatters) != cells) continue;
      t.pay(Pay::Scatters, cells, 0);  // tells the game which cells won
      t.addSpins(spins_);
      t.report(cells, spins_);
      return;
    }
  }

 private:
  Symbols symbols_;
  int64_t spins_;
};

const Listed<ScatterLine> kScatterLine{"cinderForgeVolcanoes"};

}  // namespace
}  // namespace odds
