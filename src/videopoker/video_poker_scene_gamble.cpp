// The gamble: the round's win is staked on whether a hidden card is higher or lower than an open one, up to five times.
#include "base/numbers.h"
#include "base/sound_manager.h"
#include "engine/core/log.h"
#include "model/game_user.h"
#include "videopoker/video_poker_scene.h"

namespace act = engine::act;

namespace {
constexpr int kMaxGambles = 5;
constexpr float kGambleTurn = 0.2f, kRest = 2, kGambleCount = 1;  // seconds
}  // namespace

void VideoPokerScene::onTouchGamBleButton() {
  if (!mayBet()) return;
  playSoundEffect("click");
  gambleCount_ = 0;
  gambleWinCoin_ = totalWinCoin_;
  highLowData_ = {};
  gambleGageBar_->setPercent(gageBar_->percent());
  setGambleStateDisplay();
  request(REQUEST_DOUBLE);
}

void VideoPokerScene::setGambleStateDisplay() {
  setTopLayerButtonEnable(true);
  setBetControlsEnabled(false);
  btnDraw_->setVisible(false);
  btnToLobby_->setEnabled(false);
  btnPayTable_->setEnabled(false);
  setUsable(btnGamble_, false);
}

void VideoPokerScene::onVideoPokerDoubleCallback(const Answer& answer) {
  GambleData staked;
  staked.read(answer);
  ++gambleCount_;
  gambleWinCoin_ = gambleBetCoin_ = staked.pay;
  standardCard_ = staked.card;
  Balance::release(prize_);
  setUserInfo();
  displayGambleLayer();
  clearVideoPokerRequest();
}

void VideoPokerScene::displayGambleLayer() {
  gamble_.count->setText(engine::strf("%d / 5", gambleCount_));
  displayGambleAmount();
  for (engine::Widget* button : {gamble_.again, gamble_.collect, gamble_.up, gamble_.down}) setUsable(button, false);
  gamble_.layer->setVisible(true);
  for (engine::Sprite* card : {gamble_.standardCard, gamble_.selectCard}) showCardBack(card);
  for (engine::Node* banner : {gamble_.draw, gamble_.won, gamble_.lose}) banner->setVisible(false);
  gamble_.standardCard->run(cardTurn(gamble_.standardCard, plainCardFace(standardCard_), kGambleTurn, [this] {
    for (engine::Widget* button : {gamble_.up, gamble_.down}) setUsable(button, true);
  }));
  clearGameRound();
  if (!std::exchange(isGambleMusicOn_, true)) SoundManager::getInstance()->playBGM("gameble", true);
  gameState_ = STATE_GAMBLE;
}

void VideoPokerScene::displayGambleAmount() {
  gamble_.amount->setText(getCurrencyString(gambleWinCoin_, "$ "));
  gambleGageBar_->setPercent(barometerOf(gambleWinCoin_));
}

void VideoPokerScene::choose(int choice) {
  playSoundEffect("click");
  if (videoPokerRequest_ == REQUEST_HIGHLOW) return;
  for (engine::Widget* button : {gamble_.up, gamble_.down}) setUsable(button, false);
  highLowChoice_ = choice;
  request(REQUEST_HIGHLOW);
}

void VideoPokerScene::onVideoPokerHighlowCallback(const Answer& answer) {
  highLowData_.read(answer);
  GameUser::getInstance()->coins().holdNew(prize_, Balance::Prize);
  if (highLowData_.applyLevel()) showLevelUpOfHand(highLowData_);
  setUserInfo();
  if (highLowData_.card < 0) return abandonRequest();
  gamble_.selectCard->run(act::seq({cardTurn(gamble_.selectCard, plainCardFace(highLowData_.card), kGambleTurn),
                                    act::call([this] { displayGambleResult(); })}));
  clearVideoPokerRequest();
}

void VideoPokerScene::displayGambleResult() {
  const uint64_t pay = highLowData_.pay;
  if (gambleCount_ == kMaxGambles && pay != 0) {
    gambleWinCoin_ = pay;
    gamble_.layer->run(act::seq({act::delay(kRest), act::call([this] { request(REQUEST_COLLECT); })}));
  } else if (pay >= gambleBetCoin_) {
    const bool won = pay > gambleBetCoin_;
    (won ? gamble_.won : gamble_.draw)->setVisible(true);
    if (won) playSoundEffect("congrate");
    gambleWinCoin_ = pay;
    for (engine::Widget* button : {gamble_.again, gamble_.collect}) setUsable(button, true);
  } else {
    gambleWinCoin_ = 0;
    gamble_.lose->setVisible(true);
    gamble_.layer->run(act::seq({act::delay(kRest), act::call([this] { closeGambleLayer(); })}));
  }
  displayGambleAmount();
}

// Once more, or collect.
void VideoPokerScene::decide(VideoPokerRequest next) {
  for (engine::Widget* button : {gamble_.again, gamble_.collect}) button->setEnabled(false);
  request(next);
}

void VideoPokerScene::onVideoPokerCollectCallback(const Answer&) {
  setUserInfo();  // first, or it would end the count
  Balance::release(prize_);
  setCoinAndAction(GameUser::getInstance()->getCoin(), kGambleCount);
  closeGambleLayer();
  clearVideoPokerRequest();
}

void VideoPokerScene::closeGambleLayer() {
  isGambleMusicOn_ = false;
  SoundManager::getInstance()->stopBGM();
  gamble_.layer->setVisible(false);
  displayBigWinLayer(highLowData_.pay != 0 ? gambleWinCoin_ : 0, [this] {
    setWaitStateDisplay();
    btnPayTable_->setEnabled(true);
    gameState_ = STATE_WAIT;
    closeStartInfo();
  });
}
