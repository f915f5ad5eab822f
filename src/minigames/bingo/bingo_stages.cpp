// The map of the bingo's five stages.
#include "base/numbers.h"
#include "engine/widgets/views.h"
#include "minigames/bingo/bingo_board.h"
#include "minigames/bingo/bingo_game.h"

void BingoGame::showStageNode(bool withCompletion) {
  if (!infoLoaded) return;
  closeStageNode();
  BingoBoard* board = BingoBoard::create();
  engine::ScrollView* pages = nullptr;
  const auto close = [this] {
    playBingoBgm(false);
    closeStageNode();
  };
  const auto scrollTo = [board](float percent) {
    return
        [board, percent] { board->root()->child<engine::ScrollView>("stageScrollView")->scroll(percent, 0.5f, true); };
  };
  if (!board->build("event/bingo/bingoStageNode.csb", {{"btnClose", close},
                                                       {"btnNaviLeft", scrollTo(0)},
                                                       {"btnNaviRight", scrollTo(100)},
                                                       {"stageScrollView", pages}})) {
    return;
  }
  for (int i = 1; i <= kStages; ++i) showStagePage(pages->child("stage" + std::to_string(i)), i, withCompletion);
  pages->setPage(pages->size().w / 3);
  pages->scroll(getStage() <= 2 ? 0 : getStage() == 3 ? 50 : 100, 0, false);
  stagePopup_ = board;
  board->present();
  playBingoBgm(true);
}

void BingoGame::showStagePage(engine::Node* page, int stage, bool withCompletion) {
  const auto play = [this] {
    showGameNode();
    closeStageNode();
  };
  engine::Button* button = nullptr;
  if (!page || !findNodes(page, "bingo", {{"btnPlayNow", button}, {"btnPlayNow", play}})) return;
  const bool done = stage < getStage() || (stage == getStage() && finished);
  const bool justDone = withCompletion && stage == getStage() - 1;
  for (const char* name : {"btnPlayNow", "stage_machine", "stage_finish", "bmResultCoin"}) {
    engine::setVisible(page->child(name), !done);
  }
  engine::setVisible(page->child("stage_complete"), done && !justDone);
  if (justDone) bingo::playMovie(page, "171017_completed", 0);
  button->setEnabled(stage == getStage());
  button->setBright(stage == getStage());
  engine::setText(page->child("bmBingoCnt"), strBingoCnt[stage - 1]);
  engine::setText(page->child("bmResultCoin"), getCurrencyString(stageReward(stage)) + " c");
}

void BingoGame::closeStageNode() {
  if (PopupLayer* popup = std::exchange(stagePopup_, nullptr).get()) popup->closePopup(false);
}
