// The trick of Magic Hat: one cell turns into a wild that multiplies its lines, or into a coloured wild.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr int64_t kMaxTimes = 5;  // a larger value is the id of a coloured wild

class Trick : public Mechanic {
 public:
  explicit Trick(const Figures& f)
      : Mechanic(f),
        wild_(f.symbol("symbol")),
        values_(f.numbers("values")),
        weights_(f.weights("weights", values_.size())),
        oneIn_(f.real("paidOneIn")) {}

  void shape(Turn& t) const override {
    if (!t.free() && !t.chance(oneIn_)) return;
    const Cells helpful = gaps(t);
    const Cells cell = t.someOf(helpful ? helpful : t.plainCells(), 1);
    if (!cell) return;
    const int64_t value = values_[t.draw(weights_)];
    t.turn(cell, value > kMaxTimes ? static_cast<Symbol>(value) : wild_);
    t.report(cell, value);
  }

  void landed(Turn& t) const override {
    const Event* trick = t.result.happened(name);
    if (!trick || trick->number > kMaxTimes) return;
    for (Pay& pay : t.result.pays)
      if (pay.line >= 0 && pay.cells & trick->cells) t.multiply(pay, trick->number);
  }

  void spell(Answer& a) const override {
    const Event* trick = a.result.happened(name);
    if (!trick) return;
    Numbers entries(a.machine.reels * a.machine.rows + 2, 0);
    entries[listOf(trick->cells).front()] = trick->number;
    a.append("freewheel", entries);
  }

 private:
  // Cells on the second and third reel where a wild makes three of a kind.
  static Cells gaps(const Turn& t) {
    const Cells plain = t.plainCells(), wilds = t.wilds();
    Cells found = 0;
    for (const auto& line : t.machine.lines) {
      if (!(plain & cellBit(line[0]))) continue;
      const auto fits = [&](int cell) { return t.at(cell) == t.at(line[0]) || wilds & cellBit(cell); };
      if (fits(line[1])) found |= cellBit(line[2]);
      if (fits(line[2])) found |= cellBit(line[1]);
    }
    return found & plain;
  }

  Symbol wild_;
  Numbers values_, weights_;
  double oneIn_;  // of paid spins; every free spin has a trick
};

const Listed<Trick> kTrick{"magicHatTrick"};

}  // namespace
}  // namespace odds
