#include "server/odds/turn.h"

#include <numeric>

#include "server/odds/mechanic.h"

namespace odds {

// ---- The screen

template <class Test>
Cells Turn::cellsWhere(Test test) const {
  const Symbols& screen = result.screen();
  Cells found = 0;
  for (size_t cell = 0; cell < screen.size(); ++cell) found |= Cells{test(screen[cell])} << cell;
  return found & window();
}

Cells Turn::cellsWith(const Symbols& ids) const {
  Cells found = 0;
  for (const Symbol id : ids) found |= cellsWhere([id](Symbol there) { return there == id; });
  return found;
}

Cells Turn::wilds() const {
  return cellsWhere([this](Symbol id) { return machine.rules().face(id).wild; });
}

Cells Turn::plainCells() const {
  return cellsWhere([this](Symbol id) {
    const auto& face = machine.rules().face(id);
    return !face.wild && !face.scatter && !face.bonus;
  });
}

Cells Turn::payingCells() const {
  Cells all = 0;
  for (const Pay& p : result.pays) all |= p.line >= 0 ? p.cells : 0;
  return all;
}

Cells Turn::reelsOf(Cells cells) const {
  Cells all = 0;
  for (const Cells one : machine.rules().reelCells) all |= one & cells ? one : 0;
  return all;
}

void Turn::put(Cells cells, Symbol id) {
  if (!result.turned.empty()) turn(cells, id);
  for (; cells; cells &= cells - 1) result.symbols[std::countr_zero(cells)] = id;
}

void Turn::turn(Cells cells, Symbol id) {
  if (cells && result.turned.empty()) result.turned = result.symbols;
  for (; cells; cells &= cells - 1) result.turned[std::countr_zero(cells)] = id;
}

void Turn::hold(Cells cells) {
  if (!previous) return;
  for (int cell = 0; cell < machine.reels * machine.rows; ++cell) {
    const Cells whole = reel(cell % machine.reels);
    if (cells & cellBit(cell) || (cells & whole) == whole) put(cellBit(cell), previous->screen()[cell]);
  }
}

size_t Turn::stopOf(const Symbols& strip, int number) {
  size_t best = below(std::ssize(strip));
  if (lean_.stops == 1) return best;
  int most = -1;
  for (int64_t left = below(lean_.stops); left >= 0; --left) {
    const size_t stop = below(std::ssize(strip));
    stopReel(machine, strip, number, stop, result.symbols);
    const int count = countOf(cellsWith(lean_.favoured) & reel(number));
    if (count > most) most = count, best = stop;
  }
  return best;
}

void Turn::roll(const Strips& strips) {
  result.turned.clear();
  result.symbols.resize(static_cast<size_t>(machine.reels) * machine.rows);
  for (int i = 0; i < machine.reels; ++i) stopReel(machine, strips[i], i, stopOf(strips[i], i), result.symbols);
}

// ---- Chance

bool Turn::chance(double oneIn) {
  if (lean_.eager) oneIn = std::min(oneIn, 2.0);
  return static_cast<double>(random_() >> 11) * 0x1p-53 * oneIn < 1;
}

size_t Turn::draw(const Numbers& weights) {
  const auto weigh = [this](int64_t weight) { return lean_.eager ? std::min<int64_t>(weight, 1) : weight; };
  int64_t lot = below(std::transform_reduce(weights.begin(), weights.end(), int64_t{0}, std::plus(), weigh));
  size_t i = 0;
  while (i + 1 < weights.size() && (lot -= weigh(weights[i])) >= 0) ++i;
  return i;
}

Cells Turn::someOf(Cells cells, int64_t count) {
  Cells taken = 0;
  for (; count > 0 && cells; --count) {
    Cells rest = cells;
    for (int64_t skip = below(countOf(cells)); skip > 0; --skip) rest &= rest - 1;
    taken |= cellBit(std::countr_zero(rest));
    cells &= ~taken;
  }
  return taken;
}

// ---- Wins

Pay& Turn::pay(int line, Cells cells, int64_t coins) {
  return result.pays.emplace_back(Pay{line, cells, coins, coins, 0, mechanic_});
}

void Turn::multiply(Pay& pay, int64_t times) {
  if (times == 1) return;
  pay.pay = pay.jackpots + (pay.pay - pay.jackpots) * times;
  pay.extra.try_emplace("multiply", 1).first->second *= times;
}

int64_t Turn::jackpotValue(int tier) const {
  return odds::jackpotValue(machine, table_, tier, stake.charge());
}

void Turn::addJackpot(Pay& pay, int tier) {
  const int64_t coins = jackpotValue(tier);
  pay.pay += coins, pay.before += coins, pay.jackpots += coins;
  table_.jackpots[tier] = static_cast<double>(machine.jackpots[tier].start);
  result.jackpotsWon |= 1u << tier;
}

// ---- Telling

Event& Turn::event(std::string_view name) {
  for (Event& e : result.events) {
    if (e.name == name && e.mechanic == mechanic_) return e;
  }
  return result.events.emplace_back(Event{name, mechanic_, false});
}

Event& Turn::report(std::string_view name, Cells cells, int64_t number) {
  Event& e = event(name);
  e.happened = true, e.cells = cells, e.number = number;
  return e;
}

Event& Turn::report(Cells cells, int64_t number) {
  return report(machine.rules().mechanics[mechanic_]->name, cells, number);
}

Event& Turn::state(Cells cells, int64_t number) {
  Event& e = event(machine.rules().mechanics[mechanic_]->name);
  e.cells = cells, e.number = number;
  return e;
}

}  // namespace odds
