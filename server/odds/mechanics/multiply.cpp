// Symbols that multiply the lines they help to win: each by its own factor, or by one that is drawn for its cell.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Multiply : public Mechanic {
 public:
  explicit Multiply(const Figures& f) : Mechanic(f), join_(f.word("join", {"product", "sum", "highest"})) {
    const Figures by = f.object("by");
    for (const std::string& id : by.names()) {
      const Numbers factors = by.numbers(id);
      if (factors.empty() || std::ranges::min(factors) < 1) by.fail(id, "needs factors above 0");
      const Numbers weights = factors.size() > 1 ? f.weights("weights", factors.size()) : Numbers{1};
      sorts_.push_back({by.symbolNamed(id), factors, weights});
      symbols_.push_back(sorts_.back().id);
    }
    if (sorts_.empty()) f.fail("by", "is missing");
  }

  void landed(Turn& t) const override {
    const Cells cells = t.cellsWith(symbols_);
    if (!cells) return;
    Event& event = t.state(cells);
    const std::vector<int> places = listOf(cells);
    for (const int cell : places) {
      const Sort& sort = *std::ranges::find(sorts_, t.at(cell), &Sort::id);
      event.values.push_back(sort.factors[t.draw(sort.weights)]);
    }
    for (Pay& pay : t.result.pays) {
      int64_t times = 0;
      for (size_t i = 0; i < places.size() && pay.line >= 0; ++i) {
        if (pay.cells & cellBit(places[i])) times = joined(times, event.values[i]);
      }
      if (times < 2) continue;
      t.multiply(pay, times);
      t.report(cells, std::max(event.number, times));
    }
  }

 private:
  int64_t joined(int64_t a, int64_t b) const {
    return join_ == "sum" ? a + b : join_ == "highest" ? std::max(a, b) : std::max<int64_t>(a, 1) * b;
  }

  struct Sort {
    Symbol id;
    Numbers factors, weights;
  };
  std::string join_;
  std::vector<Sort> sorts_;
  Symbols symbols_;
};

const Listed<Multiply> kMultiply{"multiply"};

}  // namespace
}  // namespace odds
