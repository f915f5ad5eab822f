#pragma once

// One scratch card. The server says what it is worth; the player rubs a lucky number and the cell with the same number
// free, and that cell shows the win. The others show what might have been.
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/gfx/draw.h"
#include "engine/widgets/widgets.h"
#include "model/balance.h"

class ProgressingLayer;
class ScratchLayer;

class LottoLayer : public engine::Layout {
 public:
  // `gem`: the price. The card of a gift costs nothing and is told its win before it is played.
  static LottoLayer* create(ScratchLayer* popup, int gem, uint64_t maxWin, bool bonus) {
    return engine::make<LottoLayer>(popup, gem, maxWin, bonus);
  }
  using engine::Layout::init;
  bool init(ScratchLayer* popup, int gem, uint64_t maxWin, bool bonus);
  void setBonusResutlCoinAndPay(uint64_t pay, uint64_t balance = 0);  // the balance is known from the answer
  void setBet(int gem, uint64_t maxWin);
  void waitingForNetwork(bool on);
  std::vector<uint64_t> getCoinList() const;  // wins for the other cells, in any order
  static void eraseByBlend(engine::RenderTexture* cover, engine::DrawNode* brush) { cover->draw(brush); }

  // ---- kept for others: the game itself calls none of these ----
  // Answers of message boxes that offer gems or explain them; the box disappears.
  void onBuyGemCallback(engine::Node* box, int result);
  void onStartGame(engine::Node* box, int result);  // 1: about the gems that replaced diamonds
  void onDiaSuspendInfo(engine::Node* box, int result);
  static void displayNowAction(engine::Node* node, const std::string& timeline);  // shown, moving without end

 private:
  enum class State { Idle, Waiting, Open, Won };
  struct Area {  // a part of the card with its cover
    const char* sound;
    float coverScale;
    engine::Node* node = nullptr;
    engine::Button* hint = nullptr;  // blinks over it; a touch goes through to the cover
    engine::ImageView* target = nullptr;
    engine::RefPtr<engine::RenderTexture> cover{};
    engine::RefPtr<engine::DrawNode> brush{};
    engine::Vec2 last{};  // where the touch was
    bool revealed = false;
  };

  // setting up
  bool findParts();
  void initScratch(Area& area);
  void initScratch();
  void runButtonAnimation(bool stop);

  // playing
  void startGame();
  void askForGems(int64_t have);
  void onLuckyballResultCallback(engine::Event& event);
  void cancelGame(const char* why);
  void setPay(uint64_t pay);  // of the answer that has just come
  void initLottoWinGame();
  void initLottoGame();
  bool onTouchBegan(Area& area, const engine::TouchInfo& touch);
  void onTouchMoved(Area& area, const engine::TouchInfo& touch);
  static void rub(Area& area, engine::Vec2 at);
  void playEffectSound(const Area& area);

  // winning
  void finishGame();
  void uncover();
  void setVisibleWinLayer(bool on);
  void onTouchCollectBtn();
  void onTouchAgainBtn();

  static engine::Weak<LottoLayer> active_;  // in play: no other card can be touched

  ScratchLayer* popup_ = nullptr;
  engine::Node *root_ = nullptr, *betLayer_ = nullptr, *winLayer_ = nullptr, *tryAgainLayer_ = nullptr;
  engine::Node *gamePrize_ = nullptr, *againBtn_ = nullptr;
  std::array<engine::ImageView*, 9> cells_{};
  std::array<engine::Label*, 9> cellTexts_{};
  ProgressingLayer* progressingLayer_ = nullptr;
  Area game_{"popup/bonus/scratch/sound/scratch_03.mp3", 2.2f}, number_{"popup/bonus/scratch/sound/scratch_01.mp3", 1};
  State state_ = State::Idle;
  std::string order_;  // the event that answers this purchase; a late answer to an earlier one has another name
  bool isBonus_ = false, soundBusy_ = false;
  int gem_ = 0, luckyNumber_ = 0;
  uint64_t pay_ = 0;
  Balance::Held prize_;
};
