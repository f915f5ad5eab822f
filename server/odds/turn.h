#pragma once

// What a mechanic sees and may do while one result is made. All that it changes through a turn is taken back when a
// wish throws the draw away, so a mechanic itself is constant and keeps nothing.
#include <any>

#include "server/odds/reels.h"

namespace odds {

// The free spins that are being won or played. `times` and `note` outlast the wait for a player's choice.
struct Series {
  int spins = 0;
  int times = 1;                   // multiplies their line pays
  int choice = 0;                  // of the player; 0: none
  int64_t note = 0;                // for a mechanic's own use
  const Strips* strips = nullptr;  // in place of the free strips
  bool traded = false;             // given up for a prize: one result follows, and no wish for the spins applies to it
};

// One paid spin and all that it brings.
struct Course {
  Series series;
  std::vector<std::any> memory;  // by mechanic
  double luck = 0;
};

// How a draw is bent so that a rare wish falls in time. Every screen is still one that the strips can show.
struct Lean {
  bool eager = false;  // all chances and weights are even
  Symbols favoured{};
  int stops = 1;  // a reel takes the best of up to so many
};

class Turn {
 public:
  Turn(const MachineFile& m, const Stake& s, Result& r, const Result* before, Course& course, Table& table,
       Random& random, const Lean& lean)
      : machine(m),
        stake(s),
        result(r),
        previous(before),
        series(course.series),
        course_(course),
        table_(table),
        random_(random),
        lean_(lean) {}

  const MachineFile& machine;
  const Stake& stake;
  Result& result;
  const Result* const previous;  // null for a paid spin, and after a player's choice
  Series& series;
  bool readsLines = true;  // set it to false in `shape`: neither lines nor scatters pay

  bool free() const { return result.freeIndex > 0; }
  bool lastFreeSpin() const { return free() && result.freeIndex >= series.spins + result.wonSpins; }

  // ---- The screen
  Symbol at(int cell) const { return result.screen()[cell]; }
  Cells window() const { return machine.rules().window; }
  Cells reel(int number) const { return machine.rules().reelCells[number]; }
  Cells reelsOf(Cells cells) const;  // the whole reels that they lie on
  Cells cellsWith(const Symbols& ids) const;
  Cells wilds() const;
  Cells plainCells() const;  // neither wild nor scatter nor bonus
  Cells payingCells() const;
  void put(Cells cells, Symbol id);   // it lands there
  void turn(Cells cells, Symbol id);  // the lines read it there, but the answer keeps the symbol that landed
  void hold(Cells cells);             // they stay as in the previous result; a whole reel with its hidden rows
  void roll(const Strips& strips);    // all reels again

  // ---- Chance. Draw through these alone: they help a wish along.
  bool chance(double oneIn);
  int64_t below(int64_t end) { return static_cast<int64_t>(odds::below(random_, end)); }
  size_t draw(const Numbers& weights);
  Cells someOf(Cells cells, int64_t count);
  bool eager() const { return lean_.eager; }  // a rare result is wished for: a meter may jump ahead

  // ---- Wins
  Pay& pay(int line, Cells cells, int64_t coins);
  void multiply(Pay& pay, int64_t times);
  int64_t jackpotValue(int tier) const;
  void addJackpot(Pay& pay, int tier);  // its pool starts again
  // Makes the simulation exact sooner: tell the mean of a draw for jackpots, less what it has brought.
  void expectJackpots(double coins) { course_.luck -= coins; }
  void addSpins(int64_t spins) { result.wonSpins += static_cast<int>(spins); }
  void respin(int value = 1) { result.respin = value; }

  // ---- Telling and keeping. An event is valid until the next one is made.
  Event& report(Cells cells = 0, int64_t number = 0);  // the mechanic's result has happened
  Event& report(std::string_view name, Cells cells = 0, int64_t number = 0);
  Event& state(Cells cells = 0, int64_t number = 0);  // nothing has, but the answer tells how things stand
  int64_t& meter(int number) { return table_.meters[number]; }

  // The mechanic's own, new with each paid spin and after a player's choice.
  template <class Memory>
  Memory& memory() {
    course_.memory.resize(machine.rules().mechanics.size());
    std::any& kept = course_.memory[mechanic_];
    return kept.has_value() ? *std::any_cast<Memory>(&kept) : kept.emplace<Memory>();
  }

 private:
  friend class Play;
  size_t stopOf(const Symbols& strip, int reel);
  Event& event(std::string_view name);
  template <class Test>
  Cells cellsWhere(Test test) const;

  Course& course_;
  Table& table_;
  Random& random_;
  const Lean& lean_;
  int mechanic_ = -1;  // whose hook runs
};

}  // namespace odds
