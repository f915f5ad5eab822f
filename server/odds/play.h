#pragma once

// Plays paid spins and series: rolls the reels, lets the mechanics act, counts respins and free spins, grants wishes.
#include "server/odds/mechanic.h"
#include "server/odds/wish.h"

namespace odds {

class Play {
 public:
  enum Purpose { Shown, Counted };  // results that are only counted carry neither plates nor meters
  Play(const MachineFile& machine, const Stake& stake, Table& table, Random& random, Purpose purpose)
      : m_(machine), stake_(stake), table_(table), random_(random), purpose_(purpose) {}

  // The outcome lasts until the next call.
  Outcome& spin(const std::string& script = "");
  Outcome& freeGames(const Owed& owed, int choice);

 private:
  Outcome& spinOnce(const std::string& script);
  void start(const std::string& script);
  Outcome& finish();
  void playSeries();
  void freeSpins();
  void round(int freeIndex);  // a spin and its respins
  void wishedRound(int freeIndex, const Wishes& wishes);
  void drawResult(int freeIndex, int respins);
  void hook(Turn& turn, void (Mechanic::*call)(Turn&) const);
  void announce(Result& last, int spins);
  void search(const Wishes& wishes, const std::function<void()>& draw);
  Lean anyLean();

  const MachineFile& m_;
  const Stake stake_;
  Table& table_;
  Random& random_;
  const Purpose purpose_;

  std::string text_;  // of the script
  Script script_;
  Course course_;
  Lean lean_;
  int drawn_ = 0;  // results, those thrown away included
  Outcome outcome_;
};

}  // namespace odds
