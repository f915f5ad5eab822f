#pragma once

// The bingo event as the server last told it: card, draws, stage and prizes. The server decides all of it.
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/json.h"
#include "model/field.h"

struct BingoMatrix {  // a cell of the card
  int index = 0;      // from 1
  int number = 0;
  friend bool operator==(const BingoMatrix&, const BingoMatrix&) = default;
};

struct BingoMatch {
  int ball = -1;
  int cellMask = 0;  // its highest bit is the cell that the ball has marked
};

class BingoState {
 public:
  static constexpr int kStages = 5, kMaxDraws = 15;  // the gauge earns no more than these
  static constexpr const char* strBingoCnt[kStages] = {"1-30", "1-40", "1-50", "1-60", "1-70"};

  // Each gives the answer's code. Null: there is none, and nothing has changed.
  using Code = std::optional<std::string>;
  Code readInfo(jsonw::From answer, bool fromLobby);
  Code readProgress(jsonw::From answer);
  Code readDraw(jsonw::From answer);

  bool isBingoEvent() const;
  int64_t stageReward(int stage) const;
  int findMatchFlow(int ball) const;                 // the cell that it marks, from 0; -1: none
  static int getNumberPosition(unsigned long mask);  // of the highest bit; -1: none
  bool isMatchNumber(int number) const;              // it has been drawn

  std::vector<BingoMatrix> matrix;
  std::vector<int> numbers;   // drawn on this card
  std::vector<int> paylines;  // 1 to 12, completed by the last draw
  std::vector<BingoMatch> matchFlow;
  std::vector<int64_t> stageRewards;
  bool infoLoaded = false, finished = false;  // finished: every stage is done
  int configId = 0;

  FIELD(float, progress_, getProgress, setProgress, 0);        // percent of the next draw
  FIELD(float, finalguage_, getFinalguage, setFinalguage, 0);  // where the gauge runs to; each 100 earn a draw
  FIELD(int, stage_, getStage, setStage, 1);
  FIELD(int, leftDraws_, getLeftDraws, setLeftDraws, 0);
  FIELD(int, lastBall_, getLastBall, setLastBall, 0);
  FIELD(int, matches_, getMatches, setMatches, 0);             // lines of the last draw
  FIELD(int64_t, reward_, getReward, setReward, 0);            // coins of the last draw
  FIELD(uint64_t, startTime_, getStartTime, setStartTime, 0);  // server seconds; 0: not known
  FIELD(uint64_t, endTime_, getEndTime, setEndTime, 0);

  // ---- kept for others: the game itself calls none of these ----
  FIELD(float, bingoEvent_, getBingoEvent, setBingoEvent, 0);
  FIELD(int, balls_, getBalls, setBalls, 0);
  FIELD(std::string, playDt_, getPlayDt, setPlayDt, {});
  FIELD(int, stageMax_, getStageMax, setStageMax, 30);
  FIELD(int, vipClass_, getVIP_CLASS, setVIP_CLASS, 0);
  FIELD(int, newBalls_, getNewBalls, setNewBalls, -1);
  FIELD(int, ballsIndex_, getBallsIndex, setBallsIndex, 0);
  FIELD(int, payIndex_, getPayIndex, setPayIndex, 0);

 private:
  void readStatus(const jsonw::Value& status);
  void readConfig(const jsonw::Value& config);
  void readBalls(jsonw::From object);
  void readCard(const jsonw::Value& object);
};
