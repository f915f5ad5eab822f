#pragma once

// The bingo event: paid spins earn draws, a draw takes a ball from the server, a line pays the stage's prize. This
// class hears the server, the lobby and the slot rooms, and opens every bingo screen. Nodes belong to their scene;
// they are only watched here.
#include "base/singleton.h"
#include "minigames/bingo/bingo_game_view.h"
#include "minigames/bingo/bingo_gauge.h"
#include "minigames/bingo/bingo_state.h"
#include "model/balance.h"

class SlotScene;

class BingoGame : public Singleton<BingoGame>, public BingoState {
 public:
  enum Job { Info = 16, Progress = 32, Draw = 48 };
  enum Notice { Limit = 1, EventOver = 2 };

  BingoGame();
  static bool request(Job job);

  // ---- the card, the gauge and the shop ----
  void onClickBingoBanner();
  void showGameNode();
  void closeBingoGameNode();
  void showBingoGauge(SlotScene* room);
  void closeBingoGage();
  void playBingoBgm(bool on);  // in the lobby only
  void closeBingo();

  void showBingoShop();
  void closeBingoShop();

  // ---- the popups around them ----
  void showStartNodeLobby();  // bingo_invitations.cpp
  void showStartNodeSlot();
  void showBingoNoti(int type);  // bingo_help.cpp
  void showHelpNode();
  void showStageNode(bool withCompletion);  // bingo_stages.cpp
  void showBingoResult();                   // bingo_prize.cpp

  // ---- kept for others: the game itself calls none of these ----
  bool isBingoGameNode() const { return view_ && view_->visible(); }
  bool getShowGage() const { return static_cast<bool>(gauge_); }
  bool showBingoBanner(engine::Node* holder);
  FIELD(bool, playBgm_, getPlayBgm, setPlayBgm, false);

 private:
  void listenToScenes();
  void responseBingoInfo(jsonw::From object);
  void responseBingoUpdate(jsonw::From answer);
  void responseBingoProgress(jsonw::From answer);
  void responseBingoGame(jsonw::From answer);
  void onDrawLost();
  void onPayBingoDrawsResult();

  void showStartNode(const char* key, int64_t pause, bool inLobby);
  void showStagePage(engine::Node* page, int stage, bool withCompletion);
  void closeStageNode();
  void collectReward();
  void leaveResult();

  engine::Weak<BingoGameView> view_;
  engine::Weak<BingoGauge> gauge_;
  engine::Weak<PopupLayer> stagePopup_, shop_;
  engine::Weak<engine::Node> bannerNode_;
  bool bannerClicked_ = false;
  Balance::Held prize_;  // of the draw on show
  engine::Listeners listeners_;
};
