// Moons land on regular symbols: the answer adds the moon's id to theirs, and the lines read what lies beneath.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Moons : public Mechanic {
 public:
  explicit Moons(const Figures& f) : Mechanic(f), trigger_(f), moon_(f.symbol("symbol")), counts_(f.numbers("counts")) {
    if (counts_.empty()) f.fail("counts", "is missing");
    weights_ = f.weights("weights", counts_.size());
  }

  void shape(Turn& t) const override {
    if (!trigger_.fires(t)) return;
    const Cells cells = t.someOf(t.plainCells(), counts_[t.draw(weights_)]);
    for (int cell = 0; cell < std::ssize(t.result.symbols); ++cell) {
      if (!(cells & cellBit(cell))) continue;
      t.turn(cellBit(cell), t.at(cell));
      t.result.symbols[cell] += moon_;
    }
    if (cells) t.report(cells, countOf(cells));
  }

 private:
  Trigger trigger_;
  Symbol moon_;
  Numbers counts_, weights_;
};

const Listed<Moons> kMoons{"moonhowlMoons"};

}  // namespace
}  // namespace odds
