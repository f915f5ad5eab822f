#pragma once

// What the server knows of a machine: the reels and symbols of the game's own model file, and bets, lines, pays,
// jackpots and scripted results of the server's file. Read once, then shared by all threads.
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace odds {

class MachineFile {
 public:
  // Null when a file is missing or makes no playable machine; `why` then says what is wrong.
  static std::shared_ptr<const MachineFile> load(int kind, const std::string& modelFile, const std::string& serverFile,
                                                 std::string& why);

  struct Jackpot {
    int64_t start = 0;
    double rate = 0;  // part of every charge that it grows by
  };

  int kind = 0;
  int reels = 0, rows = 0;
  std::vector<std::vector<int>> lines;  // the cells of each pay line
  std::vector<int64_t> bets;            // per line; never empty
  std::vector<int> lineCounts;          // what the line bet may be multiplied by, the usual one first; never empty
  std::vector<Jackpot> jackpots;
  std::vector<std::string> jackpotNames;  // of the answer to a change of bet, one per jackpot
  bool asksForFreeGames = false;          // free games start when the player has asked for them

  bool takes(int64_t bet, int line) const;
  std::vector<std::string> scriptNames() const;  // the general ones and the machine's own

  struct Rules;  // reels, pays and scripts: for the evaluator alone
  const Rules& rules() const { return *rules_; }

 private:
  std::shared_ptr<const Rules> rules_;
};

}  // namespace odds
