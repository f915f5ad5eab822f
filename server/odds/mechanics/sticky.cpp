// Symbols that stay where they have landed until the free spins are over.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Sticky : public Mechanic {
 public:
  explicit Sticky(const Figures& f)
      : Mechanic(f), trigger_(f), into_(f.symbols("into")), lands_(f.flag("lands", true)) {
    if (trigger_.symbols.empty()) f.fail("symbols", "is missing");
    onlyInFreeSpins();
  }

  // The event's cells are all that stick, its number is that of the new ones.
  void shape(Turn& t) const override {
    Stuck& stuck = t.memory<Stuck>();
    const Cells fresh = trigger_.fires(t).value_or(0) & ~stuck.cells;
    for (const auto& [cell, id] : stuck.symbols) lands_ ? t.put(cellBit(cell), id) : t.turn(cellBit(cell), id);
    for (const int cell : listOf(fresh)) stuck.symbols.emplace_back(cell, into_.empty() ? t.at(cell) : into_.front());
    stuck.cells |= fresh;
    fresh ? t.report(stuck.cells, countOf(fresh)) : t.state(stuck.cells);
  }

 private:
  struct Stuck {
    Cells cells = 0;
    std::vector<std::pair<int, Symbol>> symbols;
  };
  Trigger trigger_;
  Symbols into_;
  bool lands_;
};

const Listed<Sticky> kSticky{"sticky"};

}  // namespace
}  // namespace odds
