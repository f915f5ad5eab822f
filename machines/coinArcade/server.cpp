// Coin Arcade's big symbol and its coins: enough of them stay in place while the other cells respin.
#include <algorithm>

#include "machines/coinArcade/coins.h"
#include "server/odds/mechanic.h"

namespace odds {
namespace {

using namespace coin_arcade;

class Coins : public Mechanic {
 public:
  explicit Coins(const Figures& f)
      : Mechanic(f),
        atLeast_(f.count("atLeast")),
        oneIn_(f.real("landsOneIn")),
        freeOneIn_(f.real("freeLandsOneIn")),
        coins_(f.symbols("coins")),
        weights_(f.weights("weights", coins_.size())),
        bigWeights_(f.weights("bigWeights", coins_.size())) {
    if (coins_.empty() || !std::ranges::all_of(coins_, isCoin)) f.fail("coins", "must name coins");
  }

  void shape(Turn& t) const override {
    if (t.free()) t.put(kBigCells, t.at(kBigCell));
    for (Cells open = t.cellsWith({kAnyCoin}); open;) {
      const Cells place = firstPlace(t, open);
      t.put(place, drawCoin(t, place));
      open &= ~place;
    }
  }

  // The event's values are the answer's "extras": the symbols at the end, then number and cells of each respin that
  // brought coins.
  void landed(Turn& t) const override {
    Cells held = 0;
    for (int cell = 0; cell < kCells; ++cell) held |= Cells{isCoin(t.at(cell))} << cell;
    if (countOf(held) < atLeast_) return;
    Numbers extras = t.result.screen();
    for (int respin = 1; respin <= kRespins && held != t.window(); ++respin) {
      const Cells fresh = respinOnce(t, t.window() & ~held, extras);
      if (!fresh) continue;
      extras.insert(extras.end(), {respin, static_cast<int64_t>(fresh)});
      held |= fresh;
      respin = 0;
    }
    pay(t, held, extras);
    t.report(held, countOf(held)).values = std::move(extras);
  }

  void spell(Answer& a) const override {
    if (const Event* e = a.result.happened(name)) a.append("extras", e->values);
  }

 private:
  static constexpr int kRespins = 3;

  // The cells that the first symbol among these covers.
  static Cells firstPlace(const Turn& t, Cells cells) {
    const Cells first = cellBit(std::countr_zero(cells));
    return t.free() && (first & kBigCells) ? kBigCells : first;
  }

  Symbol drawCoin(Turn& t, Cells place) const { return coins_[t.draw(place == kBigCells ? bigWeights_ : weights_)]; }

  Cells respinOnce(Turn& t, Cells open, Numbers& symbols) const {
    Cells fresh = 0;
    while (open) {
      const Cells place = firstPlace(t, open);
      open &= ~place;
      if (!t.chance(t.free() ? freeOneIn_ : oneIn_)) continue;
      const Symbol coin = drawCoin(t, place);
      for (const int cell : listOf(place)) symbols[cell] = coin;
      fresh |= place;
    }
    return fresh;
  }

  // On a full screen the game shows no coin by itself, only the GRAND and then their sum: so jackpot coins join that.
  static void pay(Turn& t, Cells held, const Numbers& symbols) {
    const bool full = held == t.window();
    std::vector<Pay>& pays = t.result.pays;
    const size_t sum = pays.size();
    t.pay(kValueLine, 0, 0);
    while (held) {
      const Cells place = firstPlace(t, held);
      held &= ~place;
      const Symbol coin = symbols[std::countr_zero(place)];
      const int jackpot = jackpotOf(coin);
      if (jackpot >= 0 && !full) {
        payJackpot(t, place, jackpot);
        continue;
      }
      pays[sum].cells |= place;
      pays[sum].before = pays[sum].pay += multipleOf(coin) * t.stake.charge();
      if (jackpot >= 0) t.addJackpot(pays[sum], jackpot);
    }
    if (full) payJackpot(t, t.window(), 0);
  }

  static void payJackpot(Turn& t, Cells cells, int jackpot) {
    Pay& pay = t.pay(kJackpotLine, cells, 0);
    pay.extra["bucks"] = jackpot;
    t.addJackpot(pay, jackpot);
  }

  int64_t atLeast_;
  double oneIn_, freeOneIn_;  // a respinning cell brings a coin
  Symbols coins_;
  Numbers weights_, bigWeights_;
};

const Listed<Coins> kCoins{"coinArcadeCoins"};

}  // namespace
}  // namespace odds
