#pragma once

// What the client knows of the variant being played: its pay table, the hits of the round, and the player's bet, which
// carries over from one visit to the next.
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "base/json.h"
#include "base/singleton.h"

struct CardNameInfo {
  std::string name;
  int pay = 0;    // per credit
  int count = 0;  // hands of this round
};

class VideoPokerModel : public Singleton<VideoPokerModel> {
 public:
  static constexpr int kKinds = 8, kHandIds = 18, kRows = 13, kMaxCredits = 5;
  static constexpr std::array HandCountList = {1, 5, 10, 20, 50, 100};
  static constexpr std::array BetCoinList = {100, 1'000, 10'000, 100'000, 1'000'000};
  static constexpr std::array GameTitle = {"",       "jack",          "deuces", "joker",      "american",
                                           "double", "double_double", "tens",   "bonus_poker"};

  void initVideoPokerModel(int kind);
  void initCardName(int kind);
  bool setJsonPayTable(const jsonw::Value* answer);  // false: rejected, and names and pays are empty
  void clearVideoPokerModel();

  void setGameName(std::string name) { gameName_ = std::move(name); }
  int getKind() const { return kind_; }
  void setKind(int kind) { kind_ = kind; }
  void setRowNum(int rows) { rowNum_ = rows; }

  // Rows count from the lowest pay; hand ids are the server's.
  int getPayRowCount() const { return payRowCount_; }
  CardNameInfo getCardName(int row) const;
  CardNameInfo getCardNameInfo(int handId) const { return cardNames_.at(handId); }
  int getRowIndex(int handId) const;
  int getRowAmount(int row, int credits) const;  // as the tables show it
  int getCardNumber(int cardval) const;          // the hand id to show; 0 for no win
  void initCardPay(int handId, int pay) { cardNames_.at(handId).pay = pay; }
  void setPayCount(int handId, int count) { cardNames_.at(handId).count = count; }
  void resetPayCount();

  int getLastBet() const { return lastBet_; }  // credits per hand
  void setLastBet(int credits) { lastBet_ = credits; }
  int getHandCountIndex() const { return handCountIndex_; }
  void setHandCountIndex(int index) { handCountIndex_ = index; }
  int getBetCoinIndex() const { return betCoinIndex_; }
  void setBetCoinIndex(int index) { betCoinIndex_ = index; }
  int getAutoHoldState() const { return autoHoldState_; }
  void setAutoHoldState(int state) { autoHoldState_ = state; }
  static int getHandCountList(int index);  // 0 outside the list
  static int getBetCoinList(int index);
  int getHandCount() const { return getHandCountList(handCountIndex_); }
  int getBetCoin() const { return getBetCoinList(betCoinIndex_); }
  uint64_t getHandBet() const { return static_cast<uint64_t>(getBetCoin()) * lastBet_; }
  void setMaxBet();
  void keepChoices() const;  // for the next start of the game
  void recallChoices();

  // ---- kept for others: the game itself calls none of these ----
  const std::string& getGameName() const { return gameName_; }
  int getRowNum() const { return rowNum_; }
  const std::vector<int>& getPayTable() const { return payTable_; }

 private:
  bool readPayTable(const jsonw::Value& answer);

  int kind_ = 0, rowNum_ = 0, payRowCount_ = 0;
  int lastBet_ = 1, handCountIndex_ = 2, betCoinIndex_ = 0, autoHoldState_ = 1;
  std::string gameName_;
  std::vector<int> payTable_;
  std::array<CardNameInfo, kHandIds> cardNames_;
};
