#include "server/odds/reels.h"

#include <array>

#include "server/odds/rules.h"

namespace odds {
namespace {

using Rules = MachineFile::Rules;
using Cells = std::array<uint8_t, 64>;  // places in Rules::symbols

constexpr uint64_t bit(int cell) {
  return uint64_t{1} << cell;
}

// The longest run from the left of one symbol and the wilds that stand for it. Wilds at its head may pay more alone.
void readLine(const Rules& rules, const Cells& cells, int number, const std::vector<int>& line, int64_t unit,
              Result& r) {
  int run = 0, wilds = 0;
  uint8_t target = 0;
  for (const int cell : line) {
    const uint8_t place = cells[cell];
    const Rules::Symbol& s = rules.symbols[place];
    if (s.endsRun()) break;
    if (s.wild) {
      wilds += target == 0;
    } else if (target == 0) {
      target = place;
    } else if (place != target) {
      break;
    }
    ++run;
  }
  int64_t factor = target ? forCount(rules.symbols[target].pay, run) : 0;
  if (wilds > 0) {
    const int64_t alone = forCount(rules.symbols[cells[line.front()]].pay, wilds);
    if (alone > factor) factor = alone, run = wilds;
  }
  if (factor == 0) return;
  Pay& pay = r.pays.emplace_back();
  pay.line = number;
  for (int i = 0; i < run; ++i) pay.cells |= bit(line[i]);
  pay.pay = pay.before = factor * unit;
}

void readScatters(const MachineFile& m, const Cells& cells, int64_t charge, Result& r) {
  const Rules& rules = m.rules();
  int count = 0;
  uint64_t found = 0;
  for (int i = rules.firstRow * m.reels; i < (rules.lastRow + 1) * m.reels; ++i) {
    if (!rules.symbols[cells[i]].scatter) continue;
    ++count;
    found |= bit(i);
  }
  const int64_t factor = forCount(rules.scatterPay, count);
  r.freeSpins = forCount(rules.scatterFree, count);
  if (factor == 0 && r.freeSpins == 0) return;
  r.pays.push_back({rules.scatterLine, found, factor * charge, factor * charge, {}});
}

void readAll(const MachineFile& m, const Stake& stake, const Cells& cells, Result& r) {
  const int lines = static_cast<int>(m.lines.size());
  // More than there are lines: the whole bet is multiplied.
  const int64_t unit = stake.line > lines && lines > 0 ? stake.bet * (stake.line / lines) : stake.bet;
  for (int i = 0; i < std::min(lines, stake.line); ++i) readLine(m.rules(), cells, i, m.lines[i], unit, r);
  readScatters(m, cells, stake.charge(), r);
  r.win = r.paid();
}

template <class StopOf>
Result stopped(const MachineFile& m, const Stake& stake, Reels reels, StopOf stopOf) {
  const Rules& rules = m.rules();
  const auto& strips = reels == Reels::Free && !rules.freeStrips.empty() ? rules.freeStrips : rules.strips;
  Cells cells;
  Result r;
  r.symbols.resize(static_cast<size_t>(m.reels) * m.rows);
  for (int reel = 0; reel < m.reels; ++reel) {
    const Rules::Strip& strip = strips[reel];
    size_t at = stopOf(reel, strip.size());
    for (int cell = reel; cell < m.reels * m.rows; cell += m.reels) {
      cells[cell] = strip[at];
      r.symbols[cell] = rules.symbols[strip[at]].id;
      if (++at == strip.size()) at = 0;
    }
  }
  readAll(m, stake, cells, r);
  return r;
}

}  // namespace

uint64_t below(Random& random, uint64_t end) {
  return static_cast<uint64_t>(static_cast<unsigned __int128>(random()) * end >> 64);
}

Result draw(const MachineFile& m, const Stake& stake, Reels reels, Random& random) {
  return stopped(m, stake, reels, [&](int, size_t length) { return below(random, length); });
}

Result stopAt(const MachineFile& m, const Stake& stake, Reels reels, const std::vector<size_t>& stops) {
  return stopped(m, stake, reels, [&](int reel, size_t length) { return stops[reel] % length; });
}

Result judge(const MachineFile& m, const Stake& stake, std::vector<int64_t> symbols) {
  Cells cells{};
  symbols.resize(static_cast<size_t>(m.reels) * m.rows);
  for (size_t i = 0; i < symbols.size(); ++i) cells[i] = m.rules().place(symbols[i]);
  Result r;
  r.symbols = std::move(symbols);
  readAll(m, stake, cells, r);
  return r;
}

uint64_t scattersOn(const MachineFile& m, const std::vector<int64_t>& symbols) {
  uint64_t found = 0;
  for (int i = m.rules().firstRow * m.reels; i < (m.rules().lastRow + 1) * m.reels; ++i) {
    if (m.rules().symbols[m.rules().place(symbols[i])].scatter) found |= bit(i);
  }
  return found;
}

}  // namespace odds
