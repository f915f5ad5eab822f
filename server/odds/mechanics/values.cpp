// Symbols that carry a value: each of them draws a prize. Too few to win may still show theirs.
#include "server/odds/prizes.h"

namespace odds {
namespace {

class Values : public Mechanic {
 public:
  explicit Values(const Figures& f) : Mechanic(f), trigger_(f), prizes_(f) {
    if (trigger_.symbols.empty()) f.fail("symbols", "is missing");
  }

  void landed(Turn& t) const override {
    const std::optional<Cells> won = trigger_.fires(t);
    const Cells cells = won.value_or(t.cellsWith(trigger_.symbols) & trigger_.area);
    if (!cells) return;
    Event& event = won ? t.report(cells, countOf(cells)) : t.state(cells);
    for (int i = 0; i < countOf(cells); ++i) {
      if (won) {
        prizes_.give(t, prizes_.all[prizes_.draw(t)], event);
      } else {
        const Prize& shown = prizes_.all[t.draw(prizes_.weights)];
        event.values.push_back(shown.value);
        event.prizes.push_back(shown.coins(t.stake));
      }
    }
  }

 private:
  Trigger trigger_;
  Prizes prizes_;
};

const Listed<Values> kValues{"values"};

}  // namespace
}  // namespace odds
