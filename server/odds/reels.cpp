#include "server/odds/reels.h"

namespace odds {
namespace {

using Rules = MachineFile::Rules;
using Rows = Rules::Rows;

// The best pay so far of a line that is read from the left.
struct Best {
  int64_t factor = 0;
  int run = 0, row = 0;

  void consider(const Rules& rules, Rows ended, int length) {
    for (; ended; ended &= ended - 1) {
      const int i = std::countr_zero(ended);
      const int64_t pay = forCount(rules.table[i].pay, length);
      if (pay > 0 && pay >= factor) *this = {pay, length, i};
    }
  }
};

// Most lines are over after two cells, and that is seen without a branch for each.
bool mayPay(const Rules& rules, const Rows* rows, const std::vector<int>& line) {
  if (line.size() < 3) return true;
  return rows[line[0]] & (rules.paysOne | (rows[line[1]] & (rules.paysTwo | rows[line[2]])));
}

Best readLine(const Rules& rules, const Rows* rows, const std::vector<int>& line) {
  Best best;
  Rows running = rows[line[0]];
  for (size_t length = 1; running; ++length) {
    const Rows next = length < line.size() ? rows[line[length]] : 0;
    best.consider(rules, running & ~next, static_cast<int>(length));
    running &= next;
  }
  return best;
}

// More than there are lines: the whole bet is multiplied.
int64_t lineBetOf(const MachineFile& m, const Stake& stake) {
  return stake.bet * std::max<int64_t>(1, stake.line / std::ssize(m.lines));
}

using Chances = std::map<Rows, double>;  // of what one reel shows in a cell

double meanFactor(const Rules& rules, const std::vector<Chances>& cells, size_t length, Rows running, Best best) {
  if (length == cells.size()) best.consider(rules, running, static_cast<int>(length));
  if (length == cells.size() || !running) return static_cast<double>(best.factor);
  double sum = 0;
  for (const auto& [rows, chance] : cells[length]) {
    Best further = best;
    if (length > 0) further.consider(rules, running & ~rows, static_cast<int>(length));
    sum += chance * meanFactor(rules, cells, length + 1, running & rows, further);
  }
  return sum;
}

// The chance of each number of scatters in the window.
std::vector<double> scatterChances(const MachineFile& m, const Strips& strips) {
  std::vector<double> chances{1};
  Symbols screen(static_cast<size_t>(m.reels) * m.rows);
  for (int reel = 0; reel < m.reels; ++reel) {
    std::vector<double> next(chances.size() + m.rows);
    for (size_t stop = 0; stop < strips[reel].size(); ++stop) {
      stopReel(m, strips[reel], reel, stop, screen);
      const int more = countOf(scattersOn(m, screen) & m.rules().reelCells[reel]);
      for (size_t n = 0; n < chances.size(); ++n)
        next[n + more] += chances[n] / static_cast<double>(strips[reel].size());
    }
    chances = std::move(next);
  }
  return chances;
}

}  // namespace

void stopReel(const MachineFile& m, const Symbols& strip, int reel, size_t stop, Symbols& screen) {
  for (const int64_t down : m.rules().rowOrder) {
    size_t at = stop + down;
    while (at >= strip.size()) at -= strip.size();
    screen[reel] = strip[at];
    reel += m.reels;
  }
}

void readLines(const MachineFile& m, const Stake& stake, Result& r) {
  const Rules& rules = m.rules();
  const Symbols& screen = r.screen();
  Rows rows[64];
  for (size_t cell = 0; cell < screen.size(); ++cell) rows[cell] = rules.face(screen[cell]).rows;
  const int lines = std::min(static_cast<int>(m.lines.size()), stake.line);
  for (int i = 0; i < lines; ++i) {
    const std::vector<int>& line = m.lines[i];
    if (!mayPay(rules, rows, line)) continue;
    const Best best = readLine(rules, rows, line);
    if (best.factor == 0) continue;
    Cells cells = 0;
    for (int n = 0; n < best.run; ++n) cells |= cellBit(line[n]);
    const int64_t coins = best.factor * lineBetOf(m, stake);
    if (r.pays.empty()) r.pays.reserve(6);
    r.pays.push_back({i, cells, coins, coins, rules.table[best.row].symbol});
  }
}

Cells scattersOn(const MachineFile& m, const Symbols& screen) {
  Cells found = 0;
  for (size_t cell = 0; cell < screen.size(); ++cell) found |= Cells{m.rules().face(screen[cell]).scatter} << cell;
  return found & m.rules().window;
}

void readScatters(const MachineFile& m, const Stake& stake, Result& r) {
  const Rules& rules = m.rules();
  const Cells found = scattersOn(m, r.screen());
  const int64_t coins = forCount(rules.scatterPay, countOf(found)) * stake.charge();
  const int64_t spins = forCount(r.freeIndex > 0 ? rules.scatterMore : rules.scatterFree, countOf(found));
  r.wonSpins += static_cast<int>(spins);
  if (coins > 0 || spins > 0) r.pays.push_back({rules.scatterLine, found, coins, coins});
}

Result judge(const MachineFile& m, const Stake& stake, Symbols symbols) {
  Result r;
  r.symbols = std::move(symbols);
  r.symbols.resize(static_cast<size_t>(m.reels) * m.rows);
  readLines(m, stake, r);
  readScatters(m, stake, r);
  r.freeSpins = r.wonSpins;
  r.win = r.paid();
  return r;
}

std::optional<Worth> exactWorth(const MachineFile& m, const Strips& strips) {
  const Rules& rules = m.rules();
  const Stake stake{1, m.lineCounts.front()};
  Worth worth;
  for (int i = 0; i < std::min(static_cast<int>(m.lines.size()), stake.line); ++i) {
    std::vector<Chances> cells;
    Cells reels = 0;
    for (const int cell : m.lines[i]) {
      const Symbols& strip = strips[cell % m.reels];
      reels |= cellBit(cell % m.reels);
      cells.emplace_back();
      for (const Symbol id : strip) cells.back()[rules.face(id).rows] += 1 / static_cast<double>(strip.size());
    }
    if (countOf(reels) != std::ssize(cells)) return std::nullopt;
    worth.bets += meanFactor(rules, cells, 0, ~Rows{0}, {}) * static_cast<double>(lineBetOf(m, stake)) / stake.line;
  }
  const std::vector<double> chances = scatterChances(m, strips);
  for (int n = 0; n < std::ssize(chances); ++n) {
    worth.bets += chances[n] * static_cast<double>(forCount(rules.scatterPay, n));
    worth.freeSpins += chances[n] * static_cast<double>(forCount(rules.scatterFree, n));
  }
  return worth;
}

}  // namespace odds
