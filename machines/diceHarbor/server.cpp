// Star stickers land on plain symbols. Each adds its points to the gauge and a line bet to the pot. A full gauge plays
// the dice: every roll pays the pot so many times as its sum says, until a seven or the last roll.
#include "server/odds/mechanic.h"

namespace odds {
namespace {

constexpr Symbol kFirstSticker = 0x10000;  // of one point; the next two bits are those of two and three
constexpr int kDiceLine = -3;

class Stickers : public Mechanic {
 public:
  explicit Stickers(const Figures& f) : Mechanic(f), counts_(f.numbers("counts")), points_(f.weights("points", 3)) {
    if (counts_.empty()) f.fail("counts", "needs the weights of none, one, two ...");
  }

  void landed(Turn& t) const override {
    const Cells cells = t.someOf(t.plainCells(), static_cast<int64_t>(t.draw(counts_)));
    if (!cells) return;
    t.result.turned = t.result.screen();  // only the answer carries the bits
    Event& stickers = t.report(cells, countOf(cells));
    for (const int cell : listOf(cells)) {
      const size_t kind = t.draw(points_);
      t.result.symbols[cell] |= kFirstSticker << kind;
      stickers.values.push_back(static_cast<int64_t>(kind) + 1);
    }
  }

 private:
  Numbers counts_, points_;
};

class Dice : public Mechanic {
 public:
  explicit Dice(const Figures& f)
      : Mechanic(f),
        on_(f.text("on")),
        times_(f.numbers("times")),
        full_(f.number("full")),
        rolls_(f.number("rolls")),
        gauge_(f.meter({"gauge"})),
        pot_(f.meter({"pot"})) {
    if (times_.size() != 11) f.fail("times", "needs a figure for each sum from 2 to 12");
    if (full_ < 1) f.fail("full", "must be above 0");
  }

  void landed(Turn& t) const override {
    const Event* stickers = t.result.happened(on_);
    if (!stickers) return;
    int64_t &gauge = t.meter(gauge_), &pot = t.meter(pot_);
    for (const int64_t points : stickers->values) gauge += points;
    pot += countOf(stickers->cells);
    if (t.eager() && gauge < full_ && t.chance(2)) {
      pot += (full_ - gauge) / 2;
      gauge = full_;
    }
    if (gauge < full_) return;
    gauge = 0;
    play(t, stickers->cells, std::exchange(pot, 0) * t.stake.bet);
  }

  void spell(Answer& a) const override {
    const Event* game = a.result.happened(name);
    if (!game) return spellKept(a);
    a.append("freewheel", {full_, game->prizes.front(), full_, 1});
    a.append("dices", game->values);
  }

  void spellKept(Answer& a) const override {
    a.append("freewheel", {a.meter("gauge"), a.meter("pot") * a.stake.bet, full_, 0});
  }

 private:
  // The event's number is that of the rolls, its values are red, white and coins of each, its one prize is the pot.
  void play(Turn& t, Cells cells, int64_t pot) const {
    Numbers rolls;
    int64_t won = 0, thrown = 0;
    for (int64_t sum = 0; sum != 7 && thrown < rolls_; ++thrown) {
      const int64_t red = t.below(6) + 1, white = t.below(6) + 1;
      sum = red + white;
      rolls.insert(rolls.end(), {red, white, pot * times_[sum - 2]});
      won += rolls.back();
    }
    if (won > 0) t.pay(kDiceLine, cells, won);
    Event& game = t.report(cells, thrown);
    game.coins = won;
    game.values = std::move(rolls);
    game.prizes = {pot};
  }

  std::string on_;
  Numbers times_;
  int64_t full_, rolls_;
  int gauge_, pot_;
};

const Listed<Stickers> kStickers{"diceHarborStickers"};
const Listed<Dice> kDice{"diceHarborDice"};

}  // namespace
}  // namespace odds
