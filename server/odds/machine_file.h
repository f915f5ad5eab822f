#pragma once

// What the server knows of a machine: grid and symbols of the game's own model file; bets, lines, pays, strips,
// jackpots and mechanics of its odds file. Read once, then shared by all threads.
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace odds {

class MachineFile {
 public:
  // Null when a file is missing or makes no playable machine; `why` then names file, member and reason.
  static std::shared_ptr<const MachineFile> load(int kind, const std::string& modelFile, const std::string& oddsFile,
                                                 std::string& why);

  // Worth `bets` total bets and a pool, which begins at `start` coins and grows by `rate` of every charge.
  struct Jackpot {
    int64_t start = 0;
    double rate = 0;
    int64_t bets = 0;
  };
  // A number that one player keeps at this machine from visit to visit.
  struct Meter {
    std::string name;
    bool perBet = true;    // each total bet has its own, so that none is filled cheaply and cashed dearly
    std::string member{};  // of every answer, as a text; "" for none
  };

  int kind = 0;
  int reels = 0, rows = 0;
  std::vector<std::vector<int>> lines;  // the cells of each pay line
  std::vector<int64_t> bets;            // per line; never empty
  std::vector<int> lineCounts;          // what the line bet may be multiplied by, the usual one first; never empty
  std::vector<Jackpot> jackpots;
  std::vector<Meter> meters;
  std::vector<std::string> plateNames;  // of the answer to a change of bet
  bool asksForFreeGames = false;        // free games start when the player has asked for them

  bool takes(int64_t bet, int line) const;
  int topJackpot() const;                        // the tier that is worth most
  std::vector<std::string> scriptNames() const;  // results that can be wished for: the general ones and its own

  struct Rules;  // symbols, strips, pays and mechanics: for the evaluator alone
  const Rules& rules() const { return *rules_; }

 private:
  std::shared_ptr<const Rules> rules_;
};

}  // namespace odds
