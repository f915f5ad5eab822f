// Eagle Fair: the prize for the number of eagles once no respin follows, and how a respin series is told.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class Eagles : public Mechanic {
 public:
  explicit Eagles(const Figures& f) : Mechanic(f), eagles_(f.symbols("symbols")), prizes_(f) {
    results.push_back({kFixedPrize});
  }

  void landed(Turn& t) const override {
    if (t.result.respin > 0) return;
    const Cells cells = t.cellsWith(eagles_);
    const auto prize = std::ranges::find(prizes_.all, countOf(cells), &Prize::count);
    if (prize == prizes_.all.end()) return;
    prizes_.give(t, *prize,
                 prize->jackpot < 0 ? t.report(kFixedPrize, cells, prize->count) : t.report(cells, prize->count));
  }

  void spell(Answer& a) const override {
    Result& r = a.result;
    if (r.happened(name) || r.happened(kFixedPrize)) a.set("jackpot", 1);
    // To the game a pay on this line begins a series; added spins only raise "freespin".
    if (r.freeIndex > 0) std::erase_if(r.pays, [](const Pay& p) { return p.line == Pay::Scatters && p.pay == 0; });
    if (r.respin == 0 && r.respins == 0) return;
    a.set("freespin", r.respins + r.respin);
    a.set("freeindx", r.respins);
    if (r.respin > 0) a.set("numwheel", kRespinFollows);
  }

 private:
  static constexpr char kFixedPrize[] = "fourEagles";
  static constexpr int kRespinFollows = 14;
  Symbols eagles_;
  Prizes prizes_;
};

const Listed<Eagles> kEagles{"eagleFairEagles"};

}  // namespace
}  // namespace odds
