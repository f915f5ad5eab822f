#pragma once

// The server's answers as values. A figure that an answer lacks stays empty and changes nothing of the player.
#include <cstdint>
#include <optional>
#include <vector>

#include "base/json.h"

bool checkVideoPokerRetCode(const jsonw::Value* answer);  // a string "rep" and "retcode" 1
void enteredVideoPoker(int kind);                         // a good "init" answer has come

// What every answer may say of the player.
struct PlayerData {
  std::optional<int> userlevel, userxp;
  uint64_t award = 0;  // for a new level; in the balance already

  void read(const jsonw::Value& answer);
  bool applyLevel() const;  // with the XP; true when the player has gone up
};

struct DealData : PlayerData {
  uint64_t pay = 0;
  int hold = 0;  // as the server suggests; bit 0 is the left card
  int cardval = 0;
  std::vector<int> cards;

  void read(const jsonw::Value& answer);
};

struct DrawData : PlayerData {
  uint64_t pay = 0;
  int hand = 0;  // 1 is the main hand
  int cardpos = 0, cardval = 0;
  std::vector<int> cards;

  void read(const jsonw::Value& answer);
};

// Of a double or a high-low answer.
struct GambleData : PlayerData {
  uint64_t pay = 0;
  int card = 0;

  void read(const jsonw::Value& answer);
};
