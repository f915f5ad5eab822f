// Lays a symbol, mostly a wild, over some plain cells or whole reels.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Add : public Mechanic {
 public:
  explicit Add(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        symbol_(f.symbol("symbol")),
        onto_(f.area("ontoReels", "ontoCells")),
        counts_(f.numbers("counts")),
        whole_(f.flag("wholeReels")),
        lands_(f.flag("lands")) {
    if (counts_.empty()) f.fail("counts", "is missing");
    weights_ = f.weights("weights", counts_.size());
  }

  void shape(Turn& t) const override {
    if (!trigger_.fires(t)) return;
    const int64_t count = counts_[t.draw(weights_)];
    const Cells cells = whole_ ? t.reelsOf(t.someOf(heads(t), count)) : t.someOf(onto_ & t.plainCells(), count);
    if (!cells) return;
    lands_ ? t.put(cells, symbol_) : t.turn(cells, symbol_);
    t.report(cells, count);
  }

 private:
  Cells heads(const Turn& t) const {  // one cell of each reel
    Cells all = 0;
    for (int reel = 0; reel < t.machine.reels; ++reel) all |= t.reel(reel) & onto_ & -(t.reel(reel) & onto_);
    return all;
  }

  Trigger trigger_;
  Symbol symbol_;
  Cells onto_;
  Numbers counts_, weights_;
  bool whole_, lands_;
};

const Listed<Add> kAdd{"add"};

}  // namespace
}  // namespace odds
