#pragma once

// The small panel in a slot room: fills with paid spins, counts the draws that they earn and opens the card.
#include <functional>

#include "engine/widgets/widgets.h"
#include "minigames/bingo/bingo_state.h"

class BingoGauge : public engine::Node {
 public:
  static BingoGauge* create(BingoState& state, std::function<void()> play) {
    return engine::make<BingoGauge>(state, std::move(play));
  }
  using Node::init;
  bool init(BingoState& state, std::function<void()> play);

  void updateBingoGage();  // after a spin
  void updateBingoInfo();  // after the event's info
  void showSpentDraw();

  // ---- kept for others: the game itself calls none of these ----
  void setPlayButtonEnable(bool on);

 private:
  void fold(bool folded);
  void showDraws();
  void showSaved(bool saved);
  void showProgress();
  void showPercent();
  void showMax(bool on);
  void showWhenFull();
  void aniBingoGague();
  void aniLeftDraw();

  BingoState* state_ = nullptr;
  engine::Node *big_ = nullptr, *small_ = nullptr;
  engine::Node *savedImage_ = nullptr, *drawImage_ = nullptr, *newIcon_ = nullptr, *maxMark_ = nullptr;
  engine::Label *drawCountLabel_ = nullptr, *percentLabel_ = nullptr;
  engine::Button* gaugePlayButton_ = nullptr;
  engine::Gauge* gaugeTimer_ = nullptr;
  int shownDraws_ = 0;
};
