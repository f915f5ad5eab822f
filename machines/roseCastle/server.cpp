// A stretch of fire lies on each reel: over its whole window, over a part of it or out of sight. Burning symbols pay as
// plain ones, and scatters never burn. Three or more whole reels from the left win a blaster; a jackpot burns all five.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr Symbol kHot = 0x20000, kLowest = 1;
constexpr int kLeast = 3;                         // reels of the lowest blaster
constexpr int kRowsDownward[] = {3, 0, 1, 2, 4};  // the fourth row lies above the window, the fifth below

class Blaster : public Mechanic {
 public:
  explicit Blaster(const Figures& f)
      : Mechanic(f), wholeOneIn_(f.numbers("wholeOneIn")), partOneIn_(f.real("partOneIn")) {
    if (std::ssize(wholeOneIn_) != f.machine().reels) f.fail("wholeOneIn", "needs a number for each reel");
    if (f.machine().rows != std::ssize(kRowsDownward)) f.fail("use", "needs five rows");
  }

  void shape(Turn& t) const override {
    if (t.result.happened("jackpot")) t.put(t.window() & ~t.plainCells() & ~t.wilds(), kLowest);  // no scatter stays
  }

  void landed(Turn& t) const override {
    const bool jackpot = t.result.happened("jackpot") != nullptr;
    if (t.result.turned.empty()) t.result.turned = t.result.symbols;
    Cells run = 0;
    int reels = 0;
    for (int reel = 0; reel < t.machine.reels; ++reel) {
      const bool whole = jackpot || t.chance(static_cast<double>(wholeOneIn_[reel]));
      const Cells burning = whole ? burn(t, reel, 0, 5) : burnPart(t, reel);
      if (reels == reel && (burning & t.reel(reel)) == t.reel(reel)) ++reels, run |= t.reel(reel);
    }
    if (jackpot || reels < kLeast) return;
    const int bucks = reels - kLeast + 1;
    t.report(run, bucks);
    Pay& pay = t.pay(Pay::Bonus, run, 0);
    pay.extra["bucks"] = bucks;
    t.addJackpot(pay, bucks - 1);
  }

 private:
  // The places `from` to before `to`, counted from the one above the window.
  static Cells burn(Turn& t, int reel, int from, int to) {
    Cells burning = 0;
    for (int place = from; place < to; ++place) {
      const int cell = kRowsDownward[place] * t.machine.reels + reel;
      if (t.machine.rules().face(t.at(cell)).scatter) continue;
      t.result.symbols[cell] |= kHot;
      burning |= cellBit(cell);
    }
    return burning;
  }

  Cells burnPart(Turn& t, int reel) const {
    if (!t.chance(partOneIn_)) return 0;
    const int places = 2 + static_cast<int>(t.below(2));
    return t.chance(2) ? burn(t, reel, 0, places) : burn(t, reel, 5 - places, 5);
  }

  Numbers wholeOneIn_;
  double partOneIn_;
};
const Listed<Blaster> kBlaster{"roseCastleBlaster"};

}  // namespace
}  // namespace odds
