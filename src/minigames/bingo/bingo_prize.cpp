// What a line has won: the prize is shown, taken and, if the player likes, told to friends.
#include "base/game_setting.h"
#include "base/numbers.h"
#include "engine/anim/action.h"
#include "engine/widgets/widgets.h"
#include "minigames/bingo/bingo_board.h"
#include "minigames/bingo/bingo_game.h"
#include "model/game_user.h"
#include "session/facebook/fb_api.h"
#include "ui/parent_scene.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

namespace {

void shareFacebook(int64_t reward) {
  constexpr int kWinStory = 4;
  const GameUser* player = GameUser::getInstance();
  if (!player->isFacebookUser()) return;
  FBApi::getInstance()->sendOpenGraph(kWinStory, {{"userid", player->getFirstName()}, {"coin", std::to_string(reward)}},
                                      "");
}

}  // namespace

void BingoGame::showBingoResult() {
  BingoBoard* board = BingoBoard::create();
  const int64_t reward = getReward();
  const auto take = [this, board, reward] {
    collectReward();
    const auto* share = board->root()->child<engine::CheckBox>("chkShare");
    if (share && share->selected()) shareFacebook(reward);
    board->closePopup(false);
    leaveResult();
  };
  const auto collect = [board, take](engine::Widget* button) {
    button->setEnabled(false);
    bingo::playEffectSound("bingo_coin_collect");
    const bool tall = GameSetting::getInstance()->isScreenHd();
    bingo::playMovie(board->root(), tall ? "171026_coin_eff_PAD" : "171017_coin_effect", 1.2f,
                     tall ? engine::Vec2{} : engine::Vec2{-368, 130});
    board->run(act::seq({act::delay(1.2f), act::call(take)}));
  };
  engine::Node *next = nullptr, *all = nullptr, *coins = nullptr;
  if (view_) view_->enableButtons(false, true);
  request(Info);
  if (!board->build(
          "event/bingo/bingoResultNode.csb",
          {{"btnCollect", collect}, {"nodeStageComplete", next}, {"nodeAllComplete", all}, {"bmCoin", coins}})) {
    return collectReward();
  }
  const bool last = getStage() == kStages;
  next->setVisible(!last);
  all->setVisible(last);
  if (!last) engine::setText(next->child("bmResultCoin"), getCurrencyString(stageReward(getStage() + 1)));
  engine::setText(coins, getCurrencyString(reward));
  board->present("bingo_completed");
}

void BingoGame::collectReward() {
  Balance::release(prize_);
  if (ParentScene* scene = SceneResource::getInstance()->getCurrentScene()) scene->refreshCoin();
}

void BingoGame::leaveResult() {
  closeBingoGameNode();
  if (getStage() < kStages || !finished) return showStageNode(true);
  playBingoBgm(false);
  closeBingoGage();
}
