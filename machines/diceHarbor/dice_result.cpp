// What the table shows when the dice lie still: the coins, a rating, the sum's plaque and a cell in the score strip.
#include "base/numbers.h"
#include "engine/core/log.h"
#include "engine/gfx/picture.h"
#include "machines/diceHarbor/dice_bonus_game.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_model.h"
#include "ui/number_action.h"

namespace act = engine::act;

namespace {

void setFrame(engine::Node* node, const std::string& name) {  // an unknown one leaves the picture as it is
  if (auto* sprite = dynamic_cast<engine::Sprite*>(node))
    sprite->setFrame(engine::frames().get("raduvIrir/bonusGame/" + name));
}

}  // namespace

void DiceBonusGame::setWinCoin(uint64_t win) {
  if (win == 0) engine::notef("DiceBonusGame::setWinCoin -> winCoin is 0. game end or test data");
  const float hold = win > 0 ? 1 : 0.5f;
  const auto count = [this, win] {
    if (win == 0) return machine_.sound.playSound("dice_game_oops");
    engine::run(table_.child("winText"), NumberAction::create(totalWinCoin_, totalWinCoin_ + win, 1));
  };
  table_.run(act::seq(
      {act::delay(0.5f), act::call(count), act::delay(hold), act::call([this, win] { totalWinCoin_ += win; })}));
  engine::Node* text = table_.child("gameText");
  engine::setText(text, win > 0 ? getCurrencyString(win) : "OOPS!!");
  engine::run(text, act::seq({act::show(), act::fadeIn(0.5f), act::delay(hold), act::fadeOut(0.5f), act::hide()}));
}

void DiceBonusGame::setWinPopup(Roll roll) {
  const uint64_t lineBet = SlotModel::getInstance()->getCurrentLineBet();
  const std::string rating = roll.isSeven()             ? "gameover"
                             : roll.win >= 5 * potCoin_ ? "great"
                             : roll.win > 150 * lineBet ? "awesome"
                             : roll.win >= 2 * potCoin_ ? "nice"
                                                        : "";
  if (rating.empty()) return;
  if (!roll.isSeven()) machine_.sound.playSound("dice_game_" + rating);
  setFrame(table_.find("gamePopup/popup"), "roll_popup/" + rating + ".png");
  engine::run(table_.child("gamePopup"),
              act::seq({act::show(), act::fadeIn(0.2f), act::delay(1), act::fadeOut(0.2f), act::hide()}));
}

void DiceBonusGame::setScoreboard(Roll roll) {
  const uint64_t sum = roll.red + roll.white;
  engine::Node* board = table_.child("scoreboard");
  if (!board || sum < 2 || sum > 12) return;
  const int plaque = static_cast<int>(sum < 7 ? sum - 1 : 13 - sum);
  engine::Node* light = board->child(roll.isSeven() ? "rightEffect" : numbered("centerEffect%d", plaque));
  engine::Node* star = board->child("starEffect");
  if (!light || !star) return;
  board->stopActions();
  star->setPosition(light->position());
  playClip(light, timeline(roll.isSeven() ? "/bonusGame/DiceBoardRight.csb" : "/bonusGame/DiceBoardCenter.csb", true));
  light->setOpacity(100);
  playClip(star, timeline("/bonusGame/DiceStarEffect.csb"));
  machine_.later(board, 1, [light, star] {
    for (engine::Node* effect : {light, star}) {
      effect->stopActions();
      effect->setVisible(false);
    }
  });
}

// Twelve cells fill the strip. With the 13th all move closer together; the 19th clears it.
void DiceBonusGame::setDiceScore(Roll roll) {
  constexpr int kShrinks = 14, kClears = 20;  // as `gameSetNumber_` counts
  engine::Node* strip = table_.child("diceScore");
  engine::Node* cell = loadMachineScene("/bonusGame/DiceScoreCell.csb");
  if (!strip || !cell) return;
  const unsigned long long red = roll.red, white = roll.white;
  setFrame(cell->child("red"), engine::strf("dice_red/%llu/Die_Red_%llu_0013.png", red, red));
  setFrame(cell->child("white"), engine::strf("dice_white/%llu/Die_White_%llu_0013.png", white, white));
  const auto append = [&](engine::Node& next, bool small) {
    next.setPosition({scoreCellX_, strip->size().h / 2});
    next.setScale(small ? 0.35f : 0.5f);
    scoreCellX_ += small ? 55 : 75;
  };
  if (gameSetNumber_ == kShrinks) {
    scoreCellX_ = 0;
    for (const auto& earlier : strip->children()) append(*earlier, true);
  }
  append(*cell, gameSetNumber_ >= kShrinks && gameSetNumber_ != kClears);
  if (gameSetNumber_ == kClears) {
    scoreCellX_ = 10;
    strip->removeAllChildren();
  }
  strip->add(cell);
}
