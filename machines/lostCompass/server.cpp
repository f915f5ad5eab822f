// Idols that fill the first reel bring two respins, in which idols and wilds stay; compasses on the first three reels
// draw coins or free spins. Either is told by a record of 44 numbers: the held cells, a code and its value.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr int kCoinPrize = 100001, kFreeSpins = 100002, kRespins = 100003;

void spellRecord(Answer& a, Cells held, int64_t code, int64_t value) {
  Numbers record(a.result.symbols.size());
  for (const int cell : listOf(held)) record[cell] = a.result.symbols[cell];
  record.insert(record.end(), {code, value});
  a.set("numwheel", std::ssize(record));
  a.append("freewheel", record);
}

class IdolRespins : public Mechanic {
 public:
  explicit IdolRespins(const Figures& f) : Mechanic(f), idols_(f.symbols("idol")), strips_(f.strips("strips")) {
    if (strips_.empty()) f.fail("strips", "are missing");
  }

  void shape(Turn& t) const override {
    if (t.result.respins == 0) return;
    t.roll(strips_);
    t.hold(t.memory<Cells>());
  }

  void landed(Turn& t) const override {
    const Cells idols = t.cellsWith(idols_);
    if ((idols & t.reel(0)) != t.reel(0)) return;
    const Cells held = t.memory<Cells>() = idols | t.wilds();
    const int left = kSpins - t.result.respins;
    left == kSpins ? t.report(held, left) : t.state(held, left);
    if (left > 0) t.respin();
  }

  void spell(Answer& a) const override {
    const Event* e = a.result.event(name);
    if (!e) return;
    spellRecord(a, e->cells, kRespins, e->number);
    if (a.result.freeIndex > 0) return;
    a.set("freespin", kSpins);
    a.set("freeindx", a.result.respins);
  }

 private:
  static constexpr int kSpins = 2;
  Symbols idols_;
  Strips strips_;  // without compasses
};

class Compass : public Mechanic {
 public:
  explicit Compass(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        bets_(f.numbers("bets")),
        spins_(f.numbers("spins")),
        weights_(f.weights("weights", bets_.size() + spins_.size())) {
    results.push_back({"coins"});
    results.push_back({"extra", true});
  }

  void landed(Turn& t) const override {
    const auto cells = trigger_.fires(t);
    if (!cells) return;
    t.pay(Pay::Scatters, *cells, 0);
    const size_t drawn = t.draw(weights_);
    if (drawn >= bets_.size()) {
      t.addSpins(spins_[drawn - bets_.size()]);
      t.report(*cells, spins_[drawn - bets_.size()]);
      return;
    }
    const int64_t coins = bets_[drawn] * t.stake.charge();
    t.pay(Pay::SecondBonus, *cells, coins).hidden = true;
    t.report("coins", *cells, bets_[drawn]).coins = coins;
  }

  void spell(Answer& a) const override {
    if (const Event* e = a.result.happened("coins")) spellRecord(a, 0, kCoinPrize, e->coins);
    if (a.result.wonSpins > 0) spellRecord(a, 0, kFreeSpins, a.result.wonSpins);
  }

 private:
  Trigger trigger_;
  Numbers bets_, spins_;
  Numbers weights_;  // of the bets, then of the spins
};

const Listed<IdolRespins> kIdols{"lostCompassRespins"};
const Listed<Compass> kCompass{"lostCompassNeedle"};

}  // namespace
}  // namespace odds
