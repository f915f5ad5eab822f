#pragma once

// The fountain: bonus reels over the machine's own. They spin one at a time, round after round, each landing the next
// value of the server's list in its middle row: a multiplier of the line bet, a respin or the jackpot.
#include <array>
#include <string>
#include <vector>

#include "slot/core/features/step_chain.h"

class DirazirBonusLayer {
 public:
  static constexpr int kBonusSymbol = 1024;

  explicit DirazirBonusLayer(SlotMachine& machine);

  bool init();  // loads its symbols; false: the blurred ones are missing
  // Adds the whole game to the chain. Value k belongs to reel k mod the number of bonus reels.
  void displayBonusGame(StepChain& chain, const std::vector<int>& values, int lastBonusReel);

 private:
  static constexpr int kReels = 5, kStripLength = 10;
  using Strip = std::array<int, kStripLength>;  // values, from the foot of a reel upward

  struct Reel {
    engine::Node* container = nullptr;  // moves behind its window
    engine::Size cell{};
    int spins = 0;
    engine::Node* landed = nullptr;
  };

  void open(int lastBonusReel);
  void initReels();
  void reverseToStart();
  void writeTotals(const std::vector<int>& values);

  int landingIndex(int reel, int value);
  void spinToDirazir(int reel, int value, Done stopped);
  void playSymbolWinAni(int reel, int value);
  void playCoinWinAni(int value, Done counted);
  void playRespinWinAni(int reel, Done arrived);
  void respinToDirazir(Done shown);
  void lastToDirazir();
  void closeBonusLayer();

  engine::Node* addSymbol(const Reel& reel, int id, float place, int tag);  // `place`: in symbols above the foot
  engine::Node* child(const std::string& name) const { return bonusNode_->child(name); }
  void play(const std::string& name);
  engine::ActionPtr playing(std::string name);

  SlotMachine& machine_;
  engine::Node* bonusNode_ = nullptr;
  std::array<Strip, kReels> reelStrips_;
  std::vector<Reel> reels_;
  int lastBonusReel_ = -1, respinCount_ = 0;
  uint64_t totalPoint_ = 0;
};
