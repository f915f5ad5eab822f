// Flocks of doves turn cells wild. A flock prefers the symbol that the one before it has settled on; the further cells
// of the n-th flock on one symbol multiply their lines by n, and a line takes its highest factor.
#include <algorithm>

#include "server/odds/mechanic.h"

namespace odds {
namespace {

class Doves : public Mechanic {
 public:
  explicit Doves(const Figures& f)
      : Mechanic(f),
        trigger_(f),
        wild_(f.symbol("into")),
        flocks_(f.numbers("flocks")),
        further_(f.numbers("further")) {
    if (flocks_.empty() || flocks_.size() > kMaxFlocks) f.fail("flocks", "needs the weights of 1 to at most 7 flocks");
    if (further_.empty()) f.fail("further", "needs the weights of 0, 1 … further cells");
  }

  void shape(Turn& t) const override {
    if (!trigger_.fires(t)) return;
    Cells open = t.plainCells();
    const Cells plain = open;
    const std::vector<int> mains = settle(t, open);
    if (mains.empty()) return;
    Factors& factors = t.memory<Factors>();
    factors.clear();
    std::map<Symbol, int64_t> runs;
    Numbers groups;
    for (const int main : mains) {
      const Cells further = t.someOf(open, std::min<int64_t>(t.draw(further_), countOf(open)));
      open &= ~further;
      factors.emplace_back(further, ++runs[t.at(main)]);
      groups.insert(groups.end(), {kMarker, countOf(further) + 1, main});
      for (const int cell : listOf(further)) groups.push_back(cell);
    }
    t.turn(plain & ~open, wild_);
    t.report(plain & ~open, std::ssize(mains)).values = std::move(groups);
  }

  void landed(Turn& t) const override {
    if (!t.result.happened(name)) return;
    for (Pay& pay : t.result.pays) {
      int64_t times = 1;
      for (const auto& [cells, factor] : t.memory<Factors>())
        if (pay.line >= 0 && (pay.cells & cells)) times = std::max(times, factor);
      if (times > 1) t.multiply(pay, times);
    }
  }

  void spell(Answer& a) const override {
    if (const Event* e = a.result.happened(name)) a.append("freewheel", e->values);
  }

 private:
  using Factors = std::vector<std::pair<Cells, int64_t>>;
  static constexpr int64_t kMarker = 61441;
  static constexpr size_t kMaxFlocks = 7;  // the highest badge

  // The flocks' main cells, taken out of `open`.
  std::vector<int> settle(Turn& t, Cells& open) const {
    std::vector<int> mains;
    for (size_t left = t.draw(flocks_) + 1; left > 0 && open; --left) {
      const Cells alike = mains.empty() ? 0 : open & t.cellsWith({t.at(mains.back())});
      const Cells cell = t.someOf(alike ? alike : open, 1);
      open &= ~cell;
      mains.push_back(std::countr_zero(cell));
    }
    return mains;
  }

  Trigger trigger_;
  Symbol wild_;
  Numbers flocks_, further_;
};

const Listed<Doves> kDoves{"doveGardenDoves"};

}  // namespace
}  // namespace odds
