/*
 * Plays paid spins in batches and adds up what they give back, as multiples of the total bet. The
 * threads draw batch numbers from one atomic counter, and each batch gets a Run with its own
 * random source, table and tally. A Run counts each paid spin, then the series it may owe, and
 * books the pays under lines, series, mechanics and jackpots. The batches are merged once the
 * threads have joined.
 */
#include "server/odds/simulation.h"

#include <atomic>
#include <cmath>
#include <thread>

#include "server/odds/play.h"

namespace odds {
namespace {

constexpr int64_t kBatch = 100000;  // spins of one player, with a seed of their own

// Gives the tallies of one machine the same shape, which merge and countForTable rely on when they
// index them.
Tally emptyTally(const MachineFile& m) {
  Tally t;
  t.mechanics.resize(m.rules().mechanics.size());
  for (const auto& row : m.rules().table) t.table.emplace_back(row.pay.size());
  return t;
}

void merge(Tally& all, const Tally& one) {
  const auto add = [](Tally::Share& to, const Tally::Share& more) { to.bets += more.bets, to.times += more.times; };
  all.wins.add(one.wins);
  add(all.lines, one.lines), add(all.series, one.series), add(all.jackpots, one.jackpots);
  for (size_t i = 0; i < all.mechanics.size(); ++i) add(all.mechanics[i], one.mechanics[i]);
  for (const auto& [choice, worth] : one.choices) all.choices[choice].add(worth);
  for (size_t row = 0; row < all.table.size(); ++row) {
    for (size_t i = 0; i < all.table[row].size(); ++i) all.table[row][i] += one.table[row][i];
  }
  all.hits += one.hits, all.luckyWins += one.luckyWins, all.bigWins += one.bigWins;
  all.largest = std::max(all.largest, one.largest);
}

// One player's run. The pools of the jackpots do not grow here: all that goes into them comes out again, so their rates
// are added as they are.
class Run {
 public:
  Run(const MachineFile& m, const Stake& stake, uint64_t seed)
      : m_(m),
        perCoin_(1 / static_cast<double>(stake.charge())),
        random_(seed),
        play_(m, stake, table_, random_, Play::Counted) {
    table_.fillUp(m);
    for (const MachineFile::Jackpot& j : m.jackpots) rates_ += j.rate;
    for (const auto& mechanic : m.rules().mechanics)
      choices_.insert(choices_.end(), mechanic->choices.begin(), mechanic->choices.end());
  }

  Tally play(int64_t spins) {
    for (int64_t i = 0; i < spins; ++i) spin();
    return std::move(tally_);
  }

 private:
  void spin() {
    won_ = luck_ = 0, met_ = 0;
    const Outcome& outcome = play_.spin();
    count(outcome);
    // Only the first result decides about hits, lucky and big wins; respins and free spins do not.
    const double first = bets(outcome.results.front().win);
    tally_.hits += first > 0, tally_.luckyWins += first >= 6, tally_.bigWins += first >= 10;
    tally_.series.times += outcome.owed || outcome.results.back().freeIndex > 0;
    if (const std::optional<Owed> owed = outcome.owed) count(play_.freeGames(*owed, choose(*owed)));
    for (; met_; met_ &= met_ - 1) ++tally_.mechanics[std::countr_zero(met_)].times;
    // count has already added the jackpots as they fell. Taking out luck_ and adding rates_ evens
    // them out: with won_ 52, luck_ 50 and rates_ 0.02 the spin counts as 2.02 bets, while largest
    // takes the full 52.
    tally_.jackpots.bets += rates_ - luck_;
    tally_.wins.add(won_ + rates_ - luck_);
    tally_.largest = std::max(tally_.largest, won_);
  }

  // Tries every choice for its worth, then takes any.
  int choose(const Owed& owed) {
    // Each trial, and the series really played afterwards, starts from the table as the paid spin
    // left it; random_ is not set back.
    const Table before = table_;
    for (const int choice : choices_) {
      const Outcome& tried = play_.freeGames(owed, choice);
      double worth = -tried.luck * perCoin_;
      for (const Result& r : tried.results) worth += bets(r.win);
      tally_.choices[choice].add(worth);
      table_ = before;
    }
    return choices_.empty() ? 0 : choices_[below(random_, choices_.size())];
  }

  // Lines count for the series in free spins, else for the last mechanic that happened in that spin, if any did.
  void count(const Outcome& outcome) {
    luck_ += outcome.luck * perCoin_;
    Tally::Share* cause = &tally_.lines;
    for (const Result& r : outcome.results) {
      for (const Event& e : r.events) {
        // The cause also holds for later results of this outcome, until another mechanic happens.
        // The index must not be negative, for the shift and the lookup.
        if (e.happened) met_ |= 1u << e.mechanic, cause = &tally_.mechanics[e.mechanic];
      }
      won_ += bets(r.win);
      tally_.jackpots.times += r.jackpotsWon != 0;
      tally_.lines.times += cause == &tally_.lines && r.freeIndex == 0 && r.win > 0;
      for (const Pay& p : r.pays) {
        // The mechanic that added a pay comes first. Of a pay of 120 with 100 from jackpots, 20 go
        // to this share and 100 to the jackpots.
        Tally::Share& share = p.mechanic >= 0 ? tally_.mechanics[p.mechanic] : r.freeIndex > 0 ? tally_.series : *cause;
        share.bets += bets(p.pay - p.jackpots);
        tally_.jackpots.bets += bets(p.jackpots);
        if (p.symbol != 0) countForTable(p);
      }
    }
  }

  void countForTable(const Pay& p) {
    const auto& rows = m_.rules().table;
    std::vector<double>& row =
        tally_.table[std::ranges::find(rows, p.symbol, &MachineFile::Rules::Row::symbol) - rows.begin()];
    // In a row of five figures, three cells count at index 2 and seven at index 4.
    row[std::clamp<size_t>(countOf(p.cells), 1, row.size()) - 1] += bets(p.pay);
  }

  double bets(int64_t coins) const { return static_cast<double>(coins) * perCoin_; }

  const MachineFile& m_;
  const double perCoin_;
  Random random_;
  Table table_;
  Play play_;
  std::vector<int> choices_;
  double rates_ = 0;
  Tally tally_ = emptyTally(m_);
  double won_ = 0, luck_ = 0;  // by the present spin
  uint32_t met_ = 0;           // a bit for each mechanic that has happened in it
};

}  // namespace

double Mean::spread() const {
  return count > 0 ? std::sqrt(std::max(0.0, squares / count - value() * value())) : 0;
}

double Mean::error() const {
  return count > 0 ? spread() / std::sqrt(count) : 0;
}

double Tally::byPayTable() const {
  double sum = 0;
  for (const auto& row : table) {
    for (const double paid : row) sum += paid;
  }
  return sum / wins.count;
}

Tally simulate(const MachineFile& m, const Simulation& how) {
  const Stake stake{how.bet > 0 ? how.bet : std::ranges::min(m.bets), how.line > 0 ? how.line : m.lineCounts.front()};
  // Rounded up: 250000 spins make three batches, the last of 50000.
  std::vector<Tally> batches((how.spins + kBatch - 1) / kBatch);
  std::atomic<int64_t> next = 0;
  const auto work = [&] {
    for (int64_t i = next++; i < std::ssize(batches); i = next++) {
      // The seed hangs on the batch number, not on the thread: with seed 1, batch 2 gets 1000005.
      batches[i] = Run(m, stake, how.seed * 1000003 + i).play(std::min(kBatch, how.spins - i * kBatch));
    }
  };
  {
    // The calling thread works too, so 4 threads mean three helpers, which join at the closing
    // brace, before the merge.
    std::vector<std::jthread> helpers;
    for (int i = 1; i < how.threads; ++i) helpers.emplace_back(work);
    work();
  }
  Tally all = emptyTally(m);
  // In batch order, as sums of doubles can change with the order.
  for (const Tally& batch : batches) merge(all, batch);
  return all;
}

}  // namespace odds
