#pragma once

// The card beside the box of balls. Asks for a draw and shows its answer: mixing, the ball, its mark, a line.
#include <vector>

#include "minigames/bingo/ball_mixer.h"
#include "minigames/bingo/bingo_state.h"
#include "ui/popup_layer.h"

class BingoGame;

class BingoGameView : public PopupLayer {
 public:
  static BingoGameView* create(BingoGame& game) { return engine::make<BingoGameView>(game); }
  using PopupLayer::init;
  bool init(BingoGame& game);

  void startBingoGame();  // shows the draw that has been answered
  void showDraws();
  void enableButtons(bool play, bool others);

  // ---- kept for others: the game itself calls none of these ----
  void checkBingoFourBall();

 private:
  bool findParts();
  bool showCard(int unmarkedBall = -1);
  void showStage();
  void showTimeLeft();
  void timerCallback();
  void startMixer();
  void aniFirstStage();

  void onClickPlay();
  void callbackBingoGameBallObtain();
  void callbackBingoGameEnd();
  void markCell(engine::Node* ball, engine::Node* mark);
  void aniMatchFailed(engine::Node* ball);
  void playOn();
  bool aniBingoMatch();
  void aniBingoComplete();

  BingoGame* game_ = nullptr;
  BallMixer mixer_;
  engine::Button *playButton_ = nullptr, *stageButton_ = nullptr, *helpButton_ = nullptr, *closeButton_ = nullptr;
  engine::Label *drawsLabel_ = nullptr, *timeText_ = nullptr;
  engine::CheckBox* autoCheck_ = nullptr;
  std::vector<engine::Node*> lineNodes_;
  std::vector<engine::Sprite*> markingNodes_;  // by cell
  std::vector<BingoMatrix> shownCard_;
  engine::Weak<engine::Node> ball_;  // that has been drawn
  int mixSoundId_ = -1;
  int64_t remainingSeconds_ = 0;
};
