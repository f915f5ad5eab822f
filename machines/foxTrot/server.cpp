// Fox Trot's own rules: wilds that stay frozen for one spin, and prizes for paid spins that win in a row. Both last
// from spin to spin while the bet stays the same.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr int kComboLine = -3;

// A number that is kept until the player spins at another bet.
class KeptAtOneBet {
 public:
  KeptAtOneBet(const Figures& f, const std::string& name)
      : value_(f.meter({name, false})), bet_(f.meter({name + "Bet", false})) {}

  int64_t& of(Turn& t) const {
    if (t.meter(bet_) != t.stake.charge()) t.meter(value_) = 0;
    t.meter(bet_) = t.stake.charge();
    return t.meter(value_);
  }
  int64_t of(const Answer& a) const { return a.result.meters[bet_] == a.stake.charge() ? a.result.meters[value_] : 0; }

 private:
  int value_, bet_;
};

// Each `symbol` that lands lies in its place once more in the next spin, paid or free.
class Frost : public Mechanic {
 public:
  explicit Frost(const Figures& f) : Mechanic(f), wild_(f.symbol("symbol")), frozen_(f, name) {}

  void shape(Turn& t) const override {
    int64_t& kept = frozen_.of(t);
    const Cells thawing = static_cast<Cells>(kept) & t.window(), fresh = t.cellsWith({wild_}) & ~thawing;
    t.put(thawing, wild_);
    kept = static_cast<int64_t>(fresh);
    fresh ? t.report(fresh, countOf(fresh)) : t.state();
  }

  void spellKept(Answer& a) const override {
    a.append("freewheel", a.grid({.name = name, .cells = static_cast<Cells>(frozen_.of(a))}));
  }

 private:
  Symbol wild_;
  KeptAtOneBet frozen_;
};

// `bets` for 1, 2, 3 … wins in a row; after the last the count starts again. Free spins leave it as it is.
class Combo : public Mechanic {
 public:
  explicit Combo(const Figures& f) : Mechanic(f), bets_(f.numbers("bets")), count_(f, name) {
    if (bets_.empty()) f.fail("bets", "is missing");
  }

  void landed(Turn& t) const override {
    int64_t& count = count_.of(t);
    const auto last = std::ssize(bets_);
    if (!t.free()) count = t.result.paid() == 0 ? 0 : 1 + (t.eager() ? t.below(last) : count % last);
    if (t.free() || count == 0 || bets_[count - 1] == 0) {
      t.state(0, count);
      return;
    }
    t.pay(kComboLine, 0, bets_[count - 1] * t.stake.charge()).extra["bucks"] = count;
    t.report(0, count);
  }

  void spellKept(Answer& a) const override { a.append("freewheel", {count_.of(a), 0}); }

 private:
  Numbers bets_;
  KeptAtOneBet count_;
};

const Listed<Frost> kFrost{"foxTrotFrost"};
const Listed<Combo> kCombo{"foxTrotCombo"};

}  // namespace
}  // namespace odds
