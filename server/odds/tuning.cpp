// Scales a pay table to a payback. What lines return is linear in the pays, so one simulation is enough.
#include <cmath>

#include "server/odds/rules.h"
#include "server/odds/simulation.h"

namespace odds {
namespace {

Numbers roundFigures() {
  Numbers all = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 12, 14, 15, 16, 18};
  for (int64_t unit = 1; unit < 100000000; unit *= 10) {
    for (const int n : {20, 25, 30, 35, 40, 45, 50, 60, 70, 75, 80, 90, 100, 125, 150, 175}) all.push_back(n * unit);
  }
  return all;
}

// All equal pays move together, and no pay passes a higher one.
struct Figure {
  double gives = 0;  // payback for each unit of it
  size_t place = 0;  // among the round figures
};
using ByOldPay = std::map<int64_t, Figure>;

void approach(ByOldPay& figures, const Numbers& round, double factor, double wanted) {
  double missing = wanted;
  for (const auto& [old, f] : figures) missing -= f.gives * static_cast<double>(round[f.place]);
  for (;;) {
    // The step that brings the payback closer and leaves its figure nearest to its exact value.
    Figure* best = nullptr;
    double least = 0, gain = 0;
    const int step = missing > 0 ? 1 : -1;
    for (auto one = figures.begin(); one != figures.end(); ++one) {
      Figure& f = one->second;
      const size_t place = f.place + step;
      const auto neighbour = step > 0 ? std::next(one) : one == figures.begin() ? figures.end() : std::prev(one);
      if (place >= round.size() || (neighbour != figures.end() && neighbour->second.place == f.place)) continue;
      const double more = f.gives * static_cast<double>(round[place] - round[f.place]);
      const double off =
          std::abs(std::log(static_cast<double>(round[place]) / factor / static_cast<double>(one->first)));
      if (std::abs(missing - more) < std::abs(missing) - 0.001 && (!best || off < least))
        best = &f, least = off, gain = more;
    }
    if (!best) return;
    best->place += step;
    missing -= gain;
  }
}

}  // namespace

std::string tunedPays(const MachineFile& m, const Tally& tally, double payback) {
  const Numbers round = roundFigures();
  const auto& table = m.rules().table;
  const double wanted = payback - (tally.payback() - tally.byPayTable()), factor = wanted / tally.byPayTable();
  if (!std::isfinite(factor) || factor <= 0) return {};
  ByOldPay figures;
  for (size_t row = 0; row < table.size(); ++row) {
    for (size_t i = 0; i < table[row].pay.size() && table[row].symbol != 0; ++i) {
      const int64_t old = table[row].pay[i];
      if (old == 0) continue;
      const auto off = [&](int64_t n) { return std::abs(static_cast<double>(n) - factor * static_cast<double>(old)); };
      figures[old].gives += tally.table[row][i] / tally.wins.count / static_cast<double>(old);
      figures[old].place = std::ranges::min_element(round, {}, off) - round.begin();
    }
  }
  approach(figures, round, factor, wanted);

  std::string text;
  for (const auto& row : table) {
    if (row.symbol == 0) continue;
    text += (text.empty() ? "\n  \"" : ",\n  \"") + std::to_string(row.symbol) + "\": [";
    for (const int64_t& old : row.pay) {
      text += std::to_string(old ? round[figures[old].place] : 0) + (&old == &row.pay.back() ? "]" : ", ");
    }
  }
  return "\"pay\": {" + text + "\n }";
}

}  // namespace odds
