#include "server/odds/evaluator.h"

#include <algorithm>
#include <cstdio>

#include "server/odds/play.h"
#include "server/odds/rules.h"

namespace odds {

Outcome spin(const MachineFile& machine, const SpinRequest& request, Table& table, Random& random) {
  const Stake stake{request.bet, request.line};
  Play play(machine, stake, table, random);
  for (size_t i = 0; i < machine.jackpots.size(); ++i) {
    table.jackpots[i] += machine.jackpots[i].rate * static_cast<double>(stake.charge());
  }
  if (!play.scripted(request.script)) play.byChance();
  return play.take();
}

Outcome freeGames(const MachineFile& machine, const std::string& owed, int choice, Table& table, Random& random) {
  jsonw::Document doc;
  jsonw::parse(doc, owed);
  Play play(machine, {jsonw::GetInt64(doc, "bet"), jsonw::GetInt(doc, "line")}, table, random);
  play.freeGames(doc, choice);
  return play.take();
}

std::map<std::string, std::string> meters(const MachineFile&, const Table&) {
  return {};
}

std::string faultOf(const MachineFile& m, const Result& r) {
  const size_t cells = static_cast<size_t>(m.reels) * m.rows;
  if (r.symbols.size() != cells) return std::to_string(r.symbols.size()) + " symbols";
  for (const int64_t id : r.symbols) {
    if (m.rules().place(id) == 0) return "unknown symbol " + std::to_string(id);
  }
  for (const Pay& p : r.pays) {
    if (p.line >= static_cast<int>(m.lines.size())) return "no line " + std::to_string(p.line);
    if (cells < 64 && p.cells >> cells) return "cells outside the grid";
    if (p.pay < 0 || p.before < 0) return "a pay below 0";
  }
  if (r.win < r.paid()) return "a win of " + std::to_string(r.win) + " for pays of " + std::to_string(r.paid());
  if (r.freeSpins > 0 && !m.rules().announcesFreeSpins) return "free spins that the machine cannot announce";
  if (r.jackpots.size() != m.jackpots.size()) return "jackpots are missing";

  const std::vector<int>& places = m.rules().jackpotPlaces;
  if (places.empty()) return {};
  const auto list = r.extra.find("freewheel");
  jsonw::Document doc;
  jsonw::parse(doc, list == r.extra.end() ? "" : list->second);
  const int needed = *std::max_element(places.begin(), places.end()) + 1;
  return doc.IsArray() && static_cast<int>(doc.Size()) >= needed ? "" : "freewheel is too short";
}

void simulate(const MachineFile& m, int64_t spins, Random& random) {
  Table table;
  const int64_t bet = *std::min_element(m.bets.begin(), m.bets.end());
  const int line = m.lineCounts.front();
  int64_t paid = 0, hits = 0, series = 0, lucky = 0, big = 0;
  for (int64_t i = 0; i < spins; ++i) {
    Outcome all = spin(m, {bet, line, {}}, table, random);
    const int64_t first = all.results.front().win;
    hits += first > 0;
    lucky += first >= 6 * bet * line;
    big += first >= 10 * bet * line;
    series += all.results.front().freeSpins > 0;
    for (const Result& r : all.results) paid += r.win;
    if (all.owed.empty()) continue;
    for (const Result& r : freeGames(m, all.owed, 0, table, random).results) paid += r.win;
  }
  const auto part = [&](int64_t n) {
    return spins > 0 ? 100.0 * static_cast<double>(n) / static_cast<double>(spins) : 0;
  };
  std::printf("payback %.2f %%\nhit rate %.2f %%\nfree spins %.3f %%\n", part(paid) / static_cast<double>(bet * line),
              part(hits), part(series));
  std::printf("lucky wins %.3f %%\nbig wins %.3f %%\n", part(lucky), part(big));
}

}  // namespace odds
