// The fountain: each reel of the run of bonus symbols draws one value a round, and every respin brings another round.
#include <algorithm>

#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Fountain : public Mechanic {
 public:
  explicit Fountain(const Figures& f) : Mechanic(f), trigger_(f) {
    for (const Figures& one : f.objects("bonusReels")) {
      const Numbers values = one.numbers("values");
      if (values.empty() || std::ranges::max(values) <= 0) one.fail("values", "needs a multiplier");
      if (std::ranges::count(values, kJackpot) > 0 && f.machine().jackpots.empty()) one.fail("values", "no jackpot");
      reels_.push_back({values, one.weights("weights", values.size())});
    }
    if (std::ssize(reels_) != f.machine().reels) f.fail("bonusReels", "needs one for each reel");
    results.push_back({kAgain});
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> cells = trigger_.fires(t);
    if (!cells) return;
    int run = 0;
    while (run < t.machine.reels && *cells & t.reel(run)) ++run;
    const Numbers values = drawRounds(t, run);

    int64_t times = 0;
    for (const int64_t value : values) times += std::max<int64_t>(value, 0);
    Pay& pay = t.pay(kLine, *cells, times * t.stake.bet);
    if (std::ranges::count(values, kJackpot) > 0) t.addJackpot(pay, 0);
    const int64_t coins = pay.pay;

    Event& event = t.report(*cells, run);
    event.values = values;
    event.coins = coins;
    if (const int64_t respins = std::ranges::count(values, kRespin)) t.report(kAgain, *cells, respins);
  }

  void spell(Answer& a) const override {
    const Event* event = a.result.happened(name);
    if (!event) return;
    a.append("freewheel", event->values);
    a.set("numwheel", std::ssize(event->values));
  }

 private:
  static constexpr int64_t kJackpot = -1, kRespin = -2;  // all other values are line bets
  static constexpr int kLine = -2, kMaxRounds = 8;
  static constexpr char kAgain[] = "bonusRespin";

  struct Reel {
    Numbers values, weights;
  };

  Numbers drawRounds(Turn& t, int run) const {
    Numbers drawn;
    int rounds = 1;
    for (int round = 0; round < rounds; ++round) {
      for (int number = 0; number < run; ++number) {
        const Reel& reel = reels_[number];
        Numbers weights = reel.weights;
        for (size_t i = 0; i < weights.size(); ++i) {
          if (reel.values[i] == kRespin && rounds == kMaxRounds) weights[i] = 0;
          if (reel.values[i] == kJackpot && std::ranges::count(drawn, kJackpot) > 0) weights[i] = 0;
        }
        drawn.push_back(reel.values[t.draw(weights)]);
        rounds += drawn.back() == kRespin;
      }
    }
    return drawn;
  }

  Trigger trigger_;
  std::vector<Reel> reels_;
};

const Listed<Fountain> kFountain{"lemonSquareFountain"};

}  // namespace
}  // namespace odds
