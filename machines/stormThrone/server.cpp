// The board of slates before a series, and the scatters that stay as wilds: those that won it and all that land in it.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr int64_t kSpins = 61440, kPays = 61441, kLineBets = 61442;  // kinds of prizes, as the game knows them

// The series' note holds the cells that are wild.
class Slates : public Mechanic {
 public:
  explicit Slates(const Figures& f)
      : Mechanic(f), scatters_(f.symbols("symbols")), wild_(f.number("into")), draws_(f.numbers("draws")) {
    for (const Figures& prize : f.objects("prizes")) {
      for (const auto& [member, type] : {std::pair{"spins", kSpins}, {"times", kPays}, {"bets", kLineBets}})
        if (prize.has(member)) prizes_.push_back({type, prize.count(member)});
      weights_.push_back(prize.count("weight", 1));
    }
    if (prizes_.empty() || prizes_.size() != weights_.size()) f.fail("prizes", "each needs one of spins, times, bets");
    if (draws_.empty()) f.fail("draws", "is missing");
    results.push_back({kSticky, true});
  }

  void shape(Turn& t) const override {
    if (!t.free()) return;
    t.put(static_cast<Cells>(t.series.note), wild_);
    const Cells fresh = t.cellsWith(scatters_);
    t.series.note |= static_cast<int64_t>(fresh);
    if (fresh) t.report(kSticky, fresh, countOf(fresh));
  }

  void landed(Turn& t) const override {
    if (t.free() || t.result.wonSpins == 0) return;
    const Cells cells = t.cellsWith(scatters_);
    t.series.note = static_cast<int64_t>(cells);
    Event& board = t.report(cells, draws_[t.below(std::ssize(draws_))]);
    for (int i = 0; i < board.number; ++i) {
      const auto [type, amount] = prizes_[t.draw(weights_)];
      board.values.insert(board.values.end(), {type, amount});
      if (type == kSpins) t.addSpins(amount);
      if (type == kPays) t.series.times += static_cast<int>(amount);
      if (type == kLineBets) board.coins += amount * t.stake.charge();
    }
    for (Pay& pay : t.result.pays)
      if (pay.line == Pay::Scatters) pay.pay = pay.before = pay.pay + board.coins;
  }

  // One mark for each cell, then the prizes in pairs.
  void spell(Answer& a) const override {
    const Event* e = a.result.happened(a.result.freeIndex == 0 ? std::string_view(name) : kSticky);
    if (!e) return;
    a.append("freewheel", a.grid({.name = e->name, .cells = e->cells}));
    a.append("freewheel", e->values);
  }

 private:
  static constexpr char kSticky[] = "sticky";
  Symbols scatters_;
  Symbol wild_;
  Numbers draws_, weights_;  // a board has one of `draws_` prizes
  std::vector<std::pair<int64_t, int64_t>> prizes_;
};

const Listed<Slates> kSlates{"stormThroneSlates"};

}  // namespace
}  // namespace odds
