#pragma once

// The dice table. The server has decided every roll; the player throws them one by one, until a seven or the last.
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "machines/diceHarbor/dice_physics.h"

class SlotMachine;

class DiceBonusGame {
 public:
  static constexpr char kFinishEvent[] = "DICE_GAME_FINISH_EVENT";  // carries the total won
  using Rolls = std::vector<std::vector<uint64_t>>;                 // each: red face, white face, coins

  static std::unique_ptr<DiceBonusGame> create(engine::Node& table, SlotMachine& machine);  // null: stage or dice lack

  void initGameTable(const Rolls& rolls, uint64_t pot);
  void showTable(bool show);  // a game without rolls finishes instead of opening
  void onTouchRollButton();
  uint64_t getTotalWinCoin() const { return totalWinCoin_; }

 private:
  struct Roll {
    uint64_t red, white, win;
    bool isSeven() const { return red + white == 7; }
  };
  struct Die {
    const char* name;
    const char* timeline;
    engine::Node* node = nullptr;
    engine::Vec2 start{};
  };

  DiceBonusGame(engine::Node& table, SlotMachine& machine) : table_(table), machine_(machine) {}
  bool init();
  static const char* getActionName(uint64_t face);
  void playFaces(uint64_t red, uint64_t white);
  std::string getGameSetName();
  void setGameRollSet(const std::string& name);
  void showInvitation(bool show);
  void rollDiceAndSetGame(Roll roll);
  void throwDice(Roll roll);
  void showResult(Roll roll);
  void endRoll(Roll roll);

  void setWinCoin(uint64_t win);
  void setWinPopup(Roll roll);
  void setScoreboard(Roll roll);
  void setDiceScore(Roll roll);

  engine::Node& table_;
  SlotMachine& machine_;
  DicePhysics physics_;
  std::array<Die, 2> dice_{
      {{"diceRed", "/bonusGame/dice_red/DiceRed.csb"}, {"diceWhite", "/bonusGame/dice_white/DiceWhite.csb"}}};
  Rolls gameTable_;
  size_t rollIndex_ = 0;
  int gameSetNumber_ = 1;  // while a roll is shown: one more than its number
  bool isRolling_ = false, isTableOpen_ = false;
  float scoreCellX_ = 10;
  uint64_t totalWinCoin_ = 0, potCoin_ = 0;
};
