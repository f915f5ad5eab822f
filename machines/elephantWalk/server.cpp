// Elephant Walk's wheel, which names the mystery symbol of a series, and its respins beside the giant symbol.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr int kKinds = 4;       // symbols that a mystery can become
constexpr int kShortReels = 3;  // the giant symbol covers the others

// Scatters on the first three reels win free spins, one on the fourth as well wins more. The series notes its kind.
class Wheel : public Mechanic {
 public:
  explicit Wheel(const Figures& f) : Mechanic(f), spins_(f.numbers("spins")) {
    if (spins_.size() != 2) f.fail("spins", "must have two numbers");
  }

  void landed(Turn& t) const override {
    const Cells scatters = scattersOn(t.machine, t.result.screen());
    int run = 0;
    while (run <= kShortReels && scatters & t.reel(run)) ++run;
    if (run < kShortReels) return;
    t.addSpins(spins_[run - kShortReels]);
    t.series.note = t.below(kKinds) + 1;
    t.report(scatters, t.series.note);
  }

  void spell(Answer& a) const override {
    const Event* won = a.all.front().happened(name);
    if (won && a.result.freeSpins > 0) a.set("freekind", won->number);
  }

 private:
  Numbers spins_;
};

// All mysteries of a spin land as one symbol. When it and wilds fill the tall reels, the short ones respin: twice, and
// on for as long as one more of them sticks. Only the last respin pays lines.
class Respins : public Mechanic {
 public:
  explicit Respins(const Figures& f)
      : Mechanic(f), from_(f.symbols("from")), into_(f.symbols("into")), strips_(f.strips("strips")) {
    if (into_.size() != kKinds) f.fail("into", "must name four symbols");
    if (strips_.empty()) f.fail("strips", "is missing");
  }

  void shape(Turn& t) const override {
    Held& held = t.memory<Held>();
    if (t.result.respins == 0) {
      held = {into_[t.free() ? t.series.note - 1 : t.below(kKinds)]};
    } else {
      t.roll(strips_);
      t.hold(held.sticky);
      t.put(tallReels(t), held.symbol);
    }
    for (int cell = 0; cell < std::ssize(t.result.symbols); ++cell)  // with those of hidden rows
      if (std::ranges::count(from_, t.at(cell)) > 0) t.put(cellBit(cell), held.symbol);
  }

  // The event's number is the mystery symbol, its cells are those that stick.
  void landed(Turn& t) const override {
    Held& held = t.memory<Held>();
    const Cells tall = tallReels(t), matching = t.cellsWith({held.symbol}) | t.wilds();
    const bool first = t.result.respins == 0;
    if (first && ((matching & tall) != tall || t.result.jackpotsWon != 0)) return void(t.state(0, held.symbol));
    const Cells before = std::exchange(held.sticky, matching & ~tall);
    first ? t.report(held.sticky, held.symbol) : t.state(held.sticky, held.symbol);
    if (t.result.respins > 1 && (held.sticky == before || matching == t.window())) return;
    t.respin(first ? 2 : 1);
    std::erase_if(t.result.pays, [](const Pay& p) { return p.line >= 0; });
  }

  void spell(Answer& a) const override {
    const Event* e = a.result.event(name);
    if (!e) return;
    Numbers extras(1 + a.result.symbols.size());
    extras[0] = e->number;
    for (const int cell : listOf(e->cells)) extras[1 + cell] = a.result.symbols[cell];
    a.append("extras", extras);
    if (a.result.respin > 0) a.set("resumable", 1);  // the room can show the rest to a player who comes back
  }

 private:
  struct Held {
    Symbol symbol = 0;
    Cells sticky = 0;
  };
  static Cells tallReels(const Turn& t) { return t.window() & ~(t.reel(0) | t.reel(1) | t.reel(2)); }

  Symbols from_, into_;
  Strips strips_;
};

const Listed<Wheel> kWheel{"elephantWalkWheel"};
const Listed<Respins> kRespins{"elephantWalkRespins"};

}  // namespace
}  // namespace odds
