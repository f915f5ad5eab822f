// Gifts: beside a line win each draws a multiplier for all lines. A pay without coins lights them up with the wins.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Gifts : public Mechanic {
 public:
  explicit Gifts(const Figures& f)
      : Mechanic(f),
        gift_{f.symbol("symbol")},
        times_(f.numbers("times")),
        weights_(f.weights("weights", times_.size())) {}

  void landed(Turn& t) const override {
    const Cells gifts = t.cellsWith(gift_);
    const auto onLine = [](const Pay& pay) { return pay.line >= 0; };
    if (!gifts || std::ranges::none_of(t.result.pays, onLine)) return;
    Numbers drawn;
    int64_t product = 1;
    for (int i = 0; i < countOf(gifts); ++i) product *= drawn.emplace_back(times_[t.draw(weights_)]);
    for (Pay& pay : t.result.pays)
      if (onLine(pay)) t.multiply(pay, product);
    t.pay(Pay::SecondBonus, gifts, 0);
    t.report(gifts, product).values = drawn;
  }

 private:
  Symbols gift_;
  Numbers times_, weights_;
};

const Listed<Gifts> kGifts{"sugarParadeGifts"};

}  // namespace
}  // namespace odds
