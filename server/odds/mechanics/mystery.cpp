// Symbols that all turn into the same other one, which is drawn anew for every spin.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Mystery : public Mechanic {
 public:
  explicit Mystery(const Figures& f)
      : Mechanic(f), trigger_(f), from_(f.symbols("from")), into_(f.symbols("into")), lands_(f.flag("lands")) {
    if (from_.empty() || into_.empty()) f.fail(from_.empty() ? "from" : "into", "is missing");
    weights_ = f.weights("weights", into_.size());
  }

  void shape(Turn& t) const override {
    if (!trigger_.fires(t)) return;
    const Symbol id = into_[t.draw(weights_)];
    Cells cells = 0;  // with those of hidden rows
    for (int cell = 0; cell < std::ssize(t.result.symbols); ++cell) {
      if (std::ranges::count(from_, t.at(cell)) > 0) cells |= cellBit(cell);
    }
    lands_ ? t.put(cells, id) : t.turn(cells, id);
    cells& t.window() ? t.report(cells & t.window(), id) : t.state(0, id);
  }

 private:
  Trigger trigger_;
  Symbols from_, into_;
  Numbers weights_;
  bool lands_;
};

const Listed<Mystery> kMystery{"mystery"};

}  // namespace
}  // namespace odds
