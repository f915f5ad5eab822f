#pragma once

// One call of the evaluator while it decides: stake, jackpots and the results so far.
#include <functional>
#include <optional>
#include <set>

#include "base/json.h"
#include "server/odds/reels.h"

namespace odds {

class Play {
 public:
  Play(const MachineFile& machine, const Stake& stake, Table& table, Random& random);

  void spin();                             // as the reels fall
  bool scripted(std::string_view script);  // "name" or "name:number"; false: the machine has no such script
  void freeGames(const jsonw::Value& owed, int choice);
  void byChance();  // one of the scripts that come by themselves, else the reels
  Outcome take() { return std::move(outcome_); }

 private:
  // What is known of free spins before they are drawn.
  struct Series {
    int spins = 0;
    bool fixed = false;                  // no scatter adds spins
    bool losing = false;                 // no spin wins
    int added = 0;                       // spins that the second one adds; below 0: what the scatters say
    int times = 1;                       // multiplies every pay
    const jsonw::Value* each = nullptr;  // results of the first spins
  };
  using Fits = std::function<bool(const Result&)>;

  std::optional<Result> search(Reels reels, const Fits& fits);
  Result losing(Reels reels);
  Result winning(int64_t from, int64_t to, int line);  // coins; any line when below 0
  Result announcing(Reels reels, int spins, bool paid);
  void jackpot(int tier);

  void win(Result first, Series series);  // shows the paid spin and its free spins, or leaves them owed
  void show(const Series& series);
  Result freeSpin(const Series& series, int index);
  void add(Result r);

  bool general(std::string_view name, std::optional<int> number);
  bool own(std::string_view name, std::optional<int> number);
  Result written(const jsonw::Value& result, Reels reels);
  void writtenPays(const jsonw::Value& result, Result& r);
  void writtenMembers(const jsonw::Value& result, Result& r);
  std::optional<int64_t> amount(const jsonw::Value& v);
  void coinsFor(jsonw::Value& v);  // puts numbers where amounts are written

  const MachineFile& m_;
  const Stake stake_;
  Table& table_;
  Random& random_;
  std::set<size_t> paidJackpots_;  // by the result in the making: they start again with it
  int freeSpins_ = 0;              // that the present series won
  Outcome outcome_;
};

}  // namespace odds
