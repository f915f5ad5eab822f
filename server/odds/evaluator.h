#pragma once

// Decides what a machine shows and pays. It knows no player, no channel, no clock and no database.
//
// This side: checks nothing of the player; draws the paid spin and the whole series that it starts; lets the jackpots
// grow by the charge, pays them and starts them again; plays a scripted result when one is named; checks each result
// against the machine before it is handed back.
// The caller: refuses bets that `MachineFile::takes` refuses or the balance cannot pay; takes the charge; adds
// `Result::win`, experience and awards; stores balance, `Table` and everything still to be shown in one transaction;
// only then sends the results, all at once or one by one as the channel asks.
#include <cstdint>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "server/odds/machine_file.h"
#include "server/odds/result.h"

namespace odds {

using Random = std::mt19937_64;

// What lasts from spin to spin. The caller loads it before and stores it after each call.
struct Table {
  std::vector<double> jackpots;  // shared by all players; shorter than the machine's list: the rest starts fresh
  std::string memory;            // of one player at this machine: meters, held symbols. The evaluator's own JSON, or ""
};

struct SpinRequest {
  int64_t bet = 0;     // per line
  int line = 0;        // the charge is bet * line
  std::string script;  // "", or one name as "bigwin" or "freespin:3"; an unknown name is drawn as usual
};

struct Outcome {
  std::vector<Result> results;  // in the order of the show; only the first one was charged for
  std::string owed;             // not empty: free games that the player has to ask for; give it to `freeGames` as it is
  bool levelUp = false;         // the script wants the next level reached with this spin
};

Outcome spin(const MachineFile& machine, const SpinRequest& request, Table& table, Random& random);

// `choice`: the option that the player took, 0 when there was none to take. Ends with results and nothing owed.
Outcome freeGames(const MachineFile& machine, const std::string& owed, int choice, Table& table, Random& random);

// What the machine shows of its meters between spins: members for the answers to entering and to a change of bet, each
// value as JSON text. Empty for most machines.
std::map<std::string, std::string> meters(const MachineFile& machine, const Table& table);

// What is wrong with a result, "" when nothing is: number of symbols, unknown symbols, cells outside the grid, lists
// shorter than the model reads, free spins in a machine that cannot announce them, sums.
std::string faultOf(const MachineFile& machine, const Result& result);

// Plays so many spins at the lowest bet and prints payback, hit rate and free-spin rate.
void simulate(const MachineFile& machine, int64_t spins, Random& random);

}  // namespace odds
