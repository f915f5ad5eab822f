#include "server/odds/general_scripts.h"

#include <algorithm>
#include <limits>

#include "server/odds/play.h"
#include "server/odds/rules.h"

namespace odds {
namespace {

constexpr int kTries = 20000;
constexpr int64_t kNoEnd = std::numeric_limits<int64_t>::max();

// Wins in charges: at least `from`, less than `to`.
struct Band {
  std::string_view name;
  int64_t from, to;
};
constexpr Band kBands[] = {
    {"win", 0, 6}, {"lucky", 6, 10}, {"bigwin", 10, 30}, {"megawin", 30, 50}, {"hugewin", 50, 0}};

uint64_t cellsOf(const std::vector<int>& line) {
  uint64_t cells = 0;
  for (const int cell : line) cells |= uint64_t{1} << cell;
  return cells;
}

// What makes the finest line: jackpots show wilds where there are some.
int64_t bestSymbol(const MachineFile& m, bool wild) {
  const auto& all = m.rules().symbols;
  if (wild) {
    const auto found = std::find_if(all.begin(), all.end(), [](const auto& s) { return s.wild; });
    if (found != all.end()) return found->id;
  }
  const auto worth = [&](const auto& s) { return forCount(s.pay, m.reels); };
  return std::max_element(all.begin() + 1, all.end(), [&](const auto& a, const auto& b) { return worth(a) < worth(b); })
      ->id;
}

int topTier(const MachineFile& m) {
  const auto top = std::max_element(m.jackpots.begin(), m.jackpots.end(),
                                    [](const auto& a, const auto& b) { return a.start <= b.start; });
  return static_cast<int>(top - m.jackpots.begin());
}

}  // namespace

std::vector<std::string> generalScripts(const MachineFile& m) {
  std::vector<std::string> names = {"lose", "levelup"};
  for (const Band& band : kBands) names.emplace_back(band.name);
  if (!m.jackpots.empty()) names.emplace_back("jackpot");
  if (m.rules().announcesFreeSpins) names.insert(names.end(), {"freespin", "nowin", "extra"});
  return names;
}

bool Play::general(std::string_view name, std::optional<int> number) {
  const std::vector<std::string> known = generalScripts(m_);
  if (std::find(known.begin(), known.end(), name) == known.end()) return false;
  for (const Band& band : kBands) {
    if (band.name != name) continue;
    const int64_t charge = stake_.charge();
    const bool onLine = name == "win" && number && *number >= 0 && *number < static_cast<int>(m_.lines.size());
    add(winning(std::max<int64_t>(1, band.from * charge), band.to > 0 ? band.to * charge : kNoEnd,
                onLine ? *number : -1));
    return true;
  }
  const int spins = std::max(0, number.value_or(0));
  if (name == "lose") {
    add(losing(Reels::Paid));
  } else if (name == "levelup") {
    outcome_.levelUp = true;
    spin();
  } else if (name == "jackpot") {
    jackpot(number.value_or(topTier(m_)));
  } else if (name == "freespin") {
    Result first = announcing(Reels::Paid, spins, true);
    win(std::move(first), {.fixed = true});
  } else if (name == "nowin") {
    Result first = announcing(Reels::Paid, spins, false);
    win(std::move(first), {.fixed = true, .losing = true});
  } else {
    Result first = announcing(Reels::Paid, 0, true);
    first.freeSpins = std::max(first.freeSpins, 2);  // the second one brings more
    win(std::move(first), {.fixed = true, .added = spins > 0 ? spins : -1});
  }
  return true;
}

std::optional<Result> Play::search(Reels reels, const Fits& fits) {
  for (int i = 0; i < kTries; ++i) {
    Result r = draw(m_, stake_, reels, random_);
    if (fits(r)) return r;
  }
  return std::nullopt;
}

Result Play::losing(Reels reels) {
  if (auto found = search(reels, [](const Result& r) { return r.pays.empty(); })) return *found;
  Result r = draw(m_, stake_, reels, random_);
  r.pays.clear();
  r.win = r.freeSpins = 0;
  return r;
}

Result Play::winning(int64_t from, int64_t to, int line) {
  const auto fits = [=](const Result& r) {
    const bool there = line < 0 || (r.pays.size() == 1 && r.pays.front().line == line);
    return r.freeSpins == 0 && r.win >= from && r.win < to && there;
  };
  if (auto found = search(Reels::Paid, fits)) return *found;
  // Too rare: the best symbol makes up a line of its own.
  Result r = losing(Reels::Paid);
  const int there = std::max(0, line);
  for (const int cell : m_.lines[there]) r.symbols[cell] = bestSymbol(m_, false);
  r.pays.push_back({there, cellsOf(m_.lines[there]), from, from, {}});
  r.win = from;
  return r;
}

// A screen that wins free spins. `spins` above 0 is their number, whatever the scatters say.
Result Play::announcing(Reels reels, int spins, bool paid) {
  auto found = search(reels, [&](const Result& r) { return r.freeSpins > 0 && (paid || r.pays.size() == 1); });
  Result r = found ? *found : losing(reels);
  if (!found) {
    const auto& all = m_.rules().symbols;
    const auto scatter = std::find_if(all.begin(), all.end(), [](const auto& s) { return s.scatter; });
    for (int reel = 0; scatter != all.end() && reel < std::min(3, m_.reels); ++reel) {
      r.symbols[m_.rules().firstRow * m_.reels + reel] = scatter->id;
    }
    r.pays.push_back({m_.rules().scatterLine, scattersOn(m_, r.symbols), 0, 0, {}});
    r.freeSpins = std::max(1, forCount(m_.rules().scatterFree, m_.reels));
  }
  if (!paid) {
    r.pays.front().pay = r.pays.front().before = 0;
    r.win = 0;
  }
  if (spins > 0) r.freeSpins = spins;
  return r;
}

void Play::jackpot(int tier) {
  const int top = topTier(m_);
  if (tier < 0 || tier >= static_cast<int>(m_.jackpots.size())) tier = top;
  Result r = losing(Reels::Paid);
  for (const int cell : m_.lines.front()) r.symbols[cell] = bestSymbol(m_, true);
  const int64_t prize = static_cast<int64_t>(table_.jackpots[tier]);
  paidJackpots_.insert(tier);
  r.pays.push_back({-2, cellsOf(m_.lines.front()), prize, prize, {{"bucks", tier}}});
  r.win = prize;
  if (tier == top) r.extra.emplace("jackpot", "1");
  add(std::move(r));
}

}  // namespace odds
