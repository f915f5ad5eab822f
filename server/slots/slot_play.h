#pragma once

// Money and memory of the slot machines, the same for both channels: takes the charge, lets the evaluator decide, moves
// levels and jackpots, and keeps what a player has won but not seen yet. Callers hold a transaction.
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "server/core.h"
#include "server/web/json_text.h"

namespace server {

struct Bet {
  int64_t bet = 0;  // per line
  int line = 0, chan = 0;
  int64_t charge() const { return bet * line; }
};

// A series that its player has not seen to the end.
struct Series {
  Bet bet;
  int64_t won = 0;
  std::string games;  // free games that wait for the player's choice; the evaluator's own text
  std::string last;   // the last answer that was shown
};

// The total bet that a room starts with: the highest that is at most a seventieth of the coins.
int64_t firstCharge(const Account& a, const odds::MachineFile& m);

// Hears of all results when they are drawn, a whole series at once, inside the transaction; for events that count them.
struct OnPlayed {
  using Hear = void (*)(Core& core, const Account& a, const Machine& m, int64_t totalBet,
                        const std::vector<odds::Result>& results);
  OnPlayed(Hear hear);
};

class SlotPlay {
 public:
  explicit SlotPlay(Core& core) : core_(core) {}

  struct Drawn {
    odds::Outcome outcome;
    int64_t award = 0;  // for levels reached, already booked
  };
  // Why a spin cannot be played, "" when it can.
  std::string refusal(const Account& a, const Machine& m, const Bet& bet) const;
  // Books the charge and the award, not the wins.
  Drawn spin(Account& a, const Machine& m, const Bet& bet, const std::string& script);
  std::vector<odds::Result> freeGames(Account& a, const Machine& m, const odds::Owed& games, int choice);

  std::optional<Series> series(const Account& a, int kind);
  void keep(const Account& a, int kind, const Series& s);
  void keepResult(const Account& a, int kind, int number, int64_t win, const std::string& answer);
  struct Kept {
    int number = 0;
    int64_t win = 0;
    std::string answer;
  };
  std::optional<Kept> nextResult(const Account& a, int kind);
  void dropResult(const Account& a, int kind, int number);
  void dropSeries(const Account& a, int kind);
  // Pays everything that the player has won there and never asked for.
  void payOut(Account& a, const Machine& m);
  void payOutGames(Account& a);  // that wait for a choice, in all machines

  std::vector<int64_t> plates(const Account& a, const Machine& m, int64_t charge);  // jackpots, then meters
  int64_t topJackpot(const Account& a, const Machine& m);  // at the bet that the player would enter with
  std::map<std::string, std::string> meters(const Account& a, const Machine& m, std::optional<int64_t> charge);
  std::map<std::string, std::string> kept(const Account& a, const Machine& m, const Bet& bet);
  bool setMeter(const Account& a, const Machine& m, const std::string& name, int64_t value);  // at every bet
  // The next result that was named for this player, with those of its free spins; "" for none. `asked`: names in the
  // request itself.
  std::string nextScript(const Account& a, const std::string& asked);
  bool hasPlayed(const Account& a, int kind = 0);  // 0: any machine

  struct Stake {
    const char* ledger;  // under which it has been booked
    int64_t coins, perExperience;
  };
  int64_t advance(Account& a, const Stake& stake, bool levelUp);  // returns the award of new levels

 private:
  int64_t experienceFor(const Account& a, const Stake& stake);
  int64_t announceLevels(Account& a);
  odds::Table table(const Account& a, const Machine& m, int64_t charge);
  jsonw::Document memory(const Account& a, const Machine& m);
  void store(const Account& a, const Machine& m, int64_t charge, const odds::Table& before, const odds::Table& after);
  void check(const Machine& m, const odds::Stake& stake, const odds::Outcome& outcome) const;

  Core& core_;
};

// Members that both channels write alike.
Json paysOf(const odds::Result& r);
void addExtra(Json& answer, const std::map<std::string, std::string>& extra);

}  // namespace server
