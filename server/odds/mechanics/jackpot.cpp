// A jackpot that may fall on any paid spin, with a chance that grows with the bet, and lays its symbols on the reels.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

// Spins, at a bet with the best odds. The symbols that show a jackpot pay their lines too, in bets: were there no end
// to the chance's growth, a high bet would get back more than it costs.
constexpr int kMostOften = 20000;

class Jackpot : public Mechanic {
 public:
  explicit Jackpot(const Figures& f)
      : Mechanic(f),
        tier_(static_cast<int>(f.count("tier", f.machine().topJackpot()))),
        risesTo_(static_cast<double>(f.atLeast("oddsRiseTo", 1))),
        mostOften_(static_cast<double>(f.count("mostOften", kMostOften))),
        shows_(f.symbol("shows")) {
    if (tier_ >= std::ssize(f.machine().jackpots)) f.fail("tier", "there is no such jackpot");
    if (mostOften_ < 1) f.fail("mostOften", "is below 1");
    for (const int cell : f.machine().lines.front()) cells_ |= cellBit(cell);
    if (f.has("cells")) cells_ = f.area();
    when = When::Paid, inRespins = false;
  }

  void shape(Turn& t) const override {
    const double oneIn = mostOften_ * std::max(1.0, risesTo_ / static_cast<double>(t.stake.charge()));
    const auto value = static_cast<double>(t.jackpotValue(tier_));
    const bool won = t.chance(oneIn);
    t.expectJackpots(value / oneIn - (won ? value : 0));
    if (!won) return;
    t.put(cells_, shows_);
    t.report(cells_, tier_);
    Pay& pay = t.pay(Pay::Bonus, cells_, 0);
    pay.extra["bucks"] = tier_;
    t.addJackpot(pay, tier_);
  }

 private:
  int tier_;
  double risesTo_;    // coins: a higher charge has no better chance
  double mostOften_;  // spins
  Symbol shows_;
  Cells cells_ = 0;
};

const Listed<Jackpot> kJackpot{"jackpot"};

}  // namespace
}  // namespace odds
