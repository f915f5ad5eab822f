#include "server/slots/slot_play.h"

#include <algorithm>
#include <sstream>

#include "server/slots/last_win.h"

namespace server {
namespace {

constexpr int64_t kPerExperience = 100;  // coins

std::string keyOf(const odds::MachineFile::Meter& meter, int64_t charge) {
  return meter.perBet ? meter.name + '@' + std::to_string(charge) : meter.name;
}

std::vector<OnPlayed::Hear>& hearers() {
  static std::vector<OnPlayed::Hear> all;
  return all;
}

}  // namespace

OnPlayed::OnPlayed(Hear hear) {
  hearers().push_back(hear);
}

int64_t firstCharge(const Account& a, const odds::MachineFile& m) {
  int64_t first = std::ranges::min(m.bets);
  for (const int64_t bet : m.bets) {
    if (bet * m.lineCounts.front() <= a.coin / 70) first = std::max(first, bet);
  }
  return first * m.lineCounts.front();
}

// ---- Playing

std::string SlotPlay::refusal(const Account& a, const Machine& m, const Bet& bet) const {
  if (!m.file->takes(bet.bet, bet.line)) return "a bet that the machine does not offer";
  return bet.charge() > a.coin ? "too few coins" : "";
}

SlotPlay::Drawn SlotPlay::spin(Account& a, const Machine& m, const Bet& bet, const std::string& script) {
  core_.accounts.book(a, "bet", -bet.charge());
  const odds::Table before = table(a, m, bet.charge());
  odds::Table after = before;
  Drawn drawn{odds::spin(*m.file, {bet.bet, bet.line, script}, after, core_.random), 0};
  check(m, {bet.bet, bet.line}, drawn.outcome);
  store(a, m, bet.charge(), before, after);
  drawn.award = advance(a, {"bet", bet.charge(), kPerExperience}, drawn.outcome.levelUp);
  core_.accounts.book(a, "level", drawn.award);
  if (drawn.award > 0) last_win::levelUp(core_.database, a.id, drawn.award);
  last_win::begin(core_.database, a.id, drawn.outcome.results);
  a.lucky = 0;
  for (const odds::Result& r : drawn.outcome.results) {
    if (r.freeSpins == 0) a.lucky = std::max(a.lucky, r.win / bet.charge());
  }
  core_.accounts.save(a);
  core_.database.run("INSERT INTO spins VALUES(?, ?, 1) ON CONFLICT DO UPDATE SET count = count + 1", a.id, m.kind);
  for (const OnPlayed::Hear hear : hearers()) hear(core_, a, m, bet.charge(), drawn.outcome.results);
  return drawn;
}

std::vector<odds::Result> SlotPlay::freeGames(Account& a, const Machine& m, const odds::Owed& games, int choice) {
  const odds::Table before = table(a, m, games.stake.charge());
  odds::Table after = before;
  odds::Outcome outcome = odds::freeGames(*m.file, games, choice, after, core_.random);
  check(m, games.stake, outcome);
  store(a, m, games.stake.charge(), before, after);
  last_win::add(core_.database, a.id, outcome.results);
  for (const OnPlayed::Hear hear : hearers()) hear(core_, a, m, games.stake.charge(), outcome.results);
  return std::move(outcome.results);
}

// Who bets high passes several levels at once, in place of one with every other spin, but misses none with the last bet
// that the coins allow. The bar never falls: when a higher bet would lower it, the levels that are full come at once.
int64_t SlotPlay::advance(Account& a, const Stake& stake, bool levelUp) {
  constexpr int64_t kApart = 8;  // such bets
  a.xp += experienceFor(a, stake);
  const int64_t awaited = kApart * stake.coins / stake.perExperience;
  if (levelUp) a.xp = std::max(a.xp, core_.data.level(a.level).need);
  const auto bar = [&] {
    const int64_t need = core_.data.level(a.level).need;
    return a.xp * need / std::max(need, awaited);
  };
  const int before = a.level;
  const bool comes = levelUp || a.xp >= awaited || a.coin < stake.coins || bar() < a.xpShown;
  const int64_t award = comes ? announceLevels(a) : 0;
  a.xpShown = a.level == before ? std::max(bar(), a.xpShown) : bar();
  return award;
}

int64_t SlotPlay::announceLevels(Account& a) {
  int64_t award = 0;
  while (a.level < core_.data.lastLevel() && a.xp >= core_.data.level(a.level).need) {
    a.xp -= core_.data.level(a.level).need;
    award += core_.data.level(a.level).award;
    ++a.level;
  }
  a.xp = std::min(a.xp, core_.data.level(a.level).need - 1);  // the last level never ends
  return award;
}

// Small bets add up.
int64_t SlotPlay::experienceFor(const Account& a, const Stake& stake) {
  auto bets = core_.database.select("SELECT -coin FROM ledger WHERE user = ? AND what = ?", a.id, stake.ledger);
  const int64_t all = bets.next() ? bets.number(0) : 0;
  return all / stake.perExperience - (all - stake.coins) / stake.perExperience;
}

void SlotPlay::check(const Machine& m, const odds::Stake& stake, const odds::Outcome& outcome) const {
  if (!outcome.unmet.empty()) {
    core_.log("machine " + std::to_string(m.kind) +
              ": unknown result, or one that never falls: " + printable(outcome.unmet));
  }
  for (const odds::Result& r : outcome.results) {
    const std::string fault = odds::faultOf(*m.file, stake, r);
    if (!fault.empty()) core_.log("machine " + std::to_string(m.kind) + " shows a faulty result: " + fault);
  }
}

std::string SlotPlay::nextScript(const Account& a, const std::string& asked) {
  if (!core_.config.server.control) return {};
  auto& waiting = core_.scripts[a.id];
  if (!asked.empty()) {
    std::istringstream names(asked);
    waiting.assign(std::istream_iterator<std::string>(names), {});
  }
  std::string script;
  for (; !waiting.empty() && (script.empty() || waiting.front().find('@') != script.npos); waiting.pop_front()) {
    script += (script.empty() ? "" : " ") + waiting.front();
  }
  return script;
}

bool SlotPlay::hasPlayed(const Account& a, int kind) {
  return core_.database.select("SELECT 1 FROM spins WHERE user = ? AND ? IN (0, kind) LIMIT 1", a.id, kind).next();
}

// ---- What a machine keeps between spins

odds::Table SlotPlay::table(const Account& a, const Machine& m, int64_t charge) {
  odds::Table t;
  auto values = core_.database.select("SELECT value FROM jackpot WHERE kind = ? ORDER BY number", m.kind);
  while (values.next()) t.jackpots.push_back(values.real(0));
  t.fillUp(*m.file);
  if (t.meters.empty()) return t;
  const jsonw::Document kept = memory(a, m);
  for (size_t i = 0; i < t.meters.size(); ++i) t.meters[i] = jsonw::GetInt64(kept, keyOf(m.file->meters[i], charge));
  return t;
}

jsonw::Document SlotPlay::memory(const Account& a, const Machine& m) {
  auto text = core_.database.select("SELECT text FROM memory WHERE user = ? AND kind = ?", a.id, m.kind);
  jsonw::Document kept;
  jsonw::parse(kept, text.next() ? text.text(0) : "");
  if (!kept.IsObject()) kept.SetObject();
  return kept;
}

void SlotPlay::store(const Account& a, const Machine& m, int64_t charge, const odds::Table& before,
                     const odds::Table& after) {
  for (size_t i = 0; before.jackpots != after.jackpots && i < after.jackpots.size(); ++i) {
    core_.database.run("INSERT OR REPLACE INTO jackpot VALUES(?, ?, ?)", m.kind, i, after.jackpots[i]);
  }
  if (before.meters == after.meters) return;
  jsonw::Document kept = memory(a, m);
  for (size_t i = 0; i < after.meters.size(); ++i) {
    jsonw::addLong(kept, keyOf(m.file->meters[i], charge), after.meters[i], kept.GetAllocator(), true);
  }
  core_.database.run("INSERT OR REPLACE INTO memory VALUES(?, ?, ?)", a.id, m.kind, jsonw::toJsonString(kept));
}

bool SlotPlay::setMeter(const Account& a, const Machine& m, const std::string& name, int64_t value) {
  const auto meter = std::ranges::find(m.file->meters, name, &odds::MachineFile::Meter::name);
  if (meter == m.file->meters.end()) return false;
  for (const int64_t bet : m.file->bets) {
    for (const int line : m.file->lineCounts) {
      const odds::Table before = table(a, m, bet * line);
      odds::Table after = before;
      after.meters[meter - m.file->meters.begin()] = value;
      store(a, m, bet * line, before, after);
    }
  }
  return true;
}

std::vector<int64_t> SlotPlay::plates(const Account& a, const Machine& m, int64_t charge) {
  return odds::plates(*m.file, table(a, m, charge), charge);
}

int64_t SlotPlay::topJackpot(const Account& a, const Machine& m) {
  const int64_t charge = firstCharge(a, *m.file);
  return odds::jackpotValue(*m.file, table(a, m, charge), m.file->topJackpot(), charge);
}

std::map<std::string, std::string> SlotPlay::meters(const Account& a, const Machine& m, std::optional<int64_t> charge) {
  return odds::meterMembers(*m.file, table(a, m, charge.value_or(firstCharge(a, *m.file))).meters);
}

std::map<std::string, std::string> SlotPlay::kept(const Account& a, const Machine& m, const Bet& bet) {
  return odds::keptMembers(*m.file, {bet.bet, bet.line}, table(a, m, bet.charge()));
}

// ---- Series

std::optional<Series> SlotPlay::series(const Account& a, int kind) {
  auto r = core_.database.select("SELECT bet, line, chan, won, games, last FROM series WHERE user = ? AND kind = ?",
                                 a.id, kind);
  if (!r.next()) return std::nullopt;
  return Series{
      {r.number(0), static_cast<int>(r.number(1)), static_cast<int>(r.number(2))}, r.number(3), r.text(4), r.text(5)};
}

void SlotPlay::keep(const Account& a, int kind, const Series& s) {
  core_.database.run("INSERT OR REPLACE INTO series VALUES(?, ?, ?, ?, ?, ?, ?, ?)", a.id, kind, s.bet.bet, s.bet.line,
                     s.bet.chan, s.won, s.games, s.last);
}

void SlotPlay::keepResult(const Account& a, int kind, int number, int64_t win, const std::string& answer) {
  core_.database.run("INSERT INTO result VALUES(?, ?, ?, ?, ?)", a.id, kind, number, win, answer);
}

std::optional<SlotPlay::Kept> SlotPlay::nextResult(const Account& a, int kind) {
  auto r = core_.database.select(
      "SELECT number, win, answer FROM result WHERE user = ? AND kind = ? ORDER BY number LIMIT 1", a.id, kind);
  if (!r.next()) return std::nullopt;
  return Kept{static_cast<int>(r.number(0)), r.number(1), r.text(2)};
}

void SlotPlay::dropResult(const Account& a, int kind, int number) {
  core_.database.run("DELETE FROM result WHERE user = ? AND kind = ? AND number = ?", a.id, kind, number);
}

void SlotPlay::dropSeries(const Account& a, int kind) {
  core_.database.run("DELETE FROM result WHERE user = ? AND kind = ?", a.id, kind);
  core_.database.run("DELETE FROM series WHERE user = ? AND kind = ?", a.id, kind);
}

void SlotPlay::payOut(Account& a, const Machine& m) {
  const std::optional<Series> owed = series(a, m.kind);
  if (!owed) return;
  int64_t won = 0;
  if (!owed->games.empty()) {
    for (const odds::Result& r : freeGames(a, m, odds::Owed::from(owed->games), 0)) won += r.win;
  }
  auto rest = core_.database.select("SELECT sum(win) FROM result WHERE user = ? AND kind = ?", a.id, m.kind);
  if (rest.next()) won += rest.number(0);
  core_.accounts.book(a, "win", won);
  dropSeries(a, m.kind);
}

void SlotPlay::payOutGames(Account& a) {
  std::vector<const Machine*> machines;
  auto r = core_.database.select("SELECT kind FROM series WHERE user = ? AND games != ''", a.id);
  while (r.next()) machines.push_back(core_.data.machine(r.number(0)));
  for (const Machine* m : machines) {
    if (m) payOut(a, *m);
  }
}

// ---- Answers

Json paysOf(const odds::Result& r) {
  std::vector<Json> pays;
  for (const odds::Pay& p : r.pays) {
    if (p.hidden) continue;
    Json pay = object({{"line", p.line}, {"pos", static_cast<int64_t>(p.cells)}, {"pay", p.pay}, {"oripay", p.before}});
    for (const auto& [name, value] : p.extra) pay.add(name, value);
    pays.push_back(pay);
  }
  return pays;
}

void addExtra(Json& answer, const std::map<std::string, std::string>& extra) {
  for (const auto& [name, value] : extra) answer.add(name, Json::raw(value));
}

}  // namespace server
