// Festival Avenue's wheel. Won free spins bring wheel spins, each onto a cabin of its own; in the series every scatter
// pays the sum of those cabins.
#include <algorithm>
#include <numeric>

#include "server/odds/mechanic.h"

namespace odds {
namespace {

class FerrisWheel : public Mechanic {
 public:
  explicit FerrisWheel(const Figures& f)
      : Mechanic(f), stars_(f), cabins_(f.numbers("cabins")), draws_(f.numbers("draws")), most_(f.number("most")) {}

  void landed(Turn& t) const override {
    const Cells stars = t.cellsWith(stars_.symbols);
    if (!t.free() && t.result.wonSpins == 0) return;
    Numbers& won = t.memory<Numbers>();
    if (t.free() && stars != 0) t.pay(kLine, stars, countOf(stars) * sumOf(won) * t.stake.bet);
    const int64_t spins = t.result.wonSpins > 0 ? forCount(draws_, countOf(stars)) : 0;
    for (int64_t i = 0; i < spins && std::ssize(won) < most_; ++i) won.push_back(drawCabin(t, won));
    (spins > 0 ? t.report(stars, spins) : t.state()).values = won;
  }

  void spell(Answer& a) const override {
    const Event* e = a.result.event(name);
    if (!e) return;
    a.append("freewheel", e->values);
    a.set("numwheel", std::ssize(e->values));
    a.set("mulwheel", sumOf(e->values));
  }

 private:
  static constexpr int kLine = -1;
  static int64_t sumOf(const Numbers& values) { return std::accumulate(values.begin(), values.end(), int64_t{0}); }

  int64_t drawCabin(Turn& t, const Numbers& won) const {
    Numbers left = cabins_;
    for (const int64_t value : won) left.erase(std::ranges::find(left, value));
    return left[t.below(std::ssize(left))];
  }

  Trigger stars_;
  Numbers cabins_;  // line bets
  Numbers draws_;   // wheel spins by the number of scatters
  int64_t most_;    // wheel spins in one series; no more than there are cabins
};

const Listed<FerrisWheel> kFerrisWheel{"festivalAvenueWheel"};

}  // namespace
}  // namespace odds
