// The way into the bingo: the invitations that come by themselves, and the lobby's banner.
#include "base/times.h"
#include "engine/io/store.h"
#include "engine/widgets/widgets.h"
#include "minigames/bingo/bingo_board.h"
#include "minigames/bingo/bingo_game.h"
#include "model/game_user.h"

void BingoGame::showStartNodeLobby() {
  if (getLeftDraws() >= 10) showStartNode("bingo_start_show_lobby_time_", 1800, true);
}

void BingoGame::showStartNodeSlot() {
  if (getLeftDraws() >= kMaxDraws) showStartNode("bingo_start_show_slot_time_", 86400, false);
}

// At most once in `pause` seconds for each player.
void BingoGame::showStartNode(const char* key, int64_t pause, bool inLobby) {
  const std::string own = key + GameUser::getInstance()->getUserId();
  const auto now = static_cast<double>(getTimeSec());
  if (now - engine::store().getDouble(own) < static_cast<double>(pause)) return;
  engine::store().setDouble(own, now);
  BingoBoard* board = BingoBoard::create();
  const auto play = [this, board] {
    board->closePopup(false);
    showGameNode();
  };
  engine::Node *some = nullptr, *most = nullptr;
  if (!board->build("event/bingo/bingoStartNode.csb",
                    {{"btnPlayNow", play}, {"btnClose", board->closing()}, {"nodeDraw", some}, {"nodeMax", most}})) {
    return;
  }
  engine::setVisible(most->child("textLobby"), inLobby);
  engine::setVisible(most->child("textSlot"), !inLobby);
  some->setVisible(getLeftDraws() < kMaxDraws);
  most->setVisible(!some->visible());
  engine::setText(some->child("bmDraws"), std::to_string(getLeftDraws()));
  board->comesUnasked(true);
  board->present();
}

bool BingoGame::showBingoBanner(engine::Node* holder) {
  bannerNode_ = holder->child("bingoBanner");
  if (!bannerNode_ || !findNodes(bannerNode_.get(), "bingo", {{"btnBanner", [this] { onClickBingoBanner(); }}})) {
    return false;
  }
  bannerNode_->setVisible(true);
  return true;
}
