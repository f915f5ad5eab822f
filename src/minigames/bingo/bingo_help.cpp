// What the bingo explains: its rules and days, and why there is nothing to play.
#include <ctime>

#include "base/times.h"
#include "engine/widgets/widgets.h"
#include "minigames/bingo/bingo_board.h"
#include "minigames/bingo/bingo_game.h"
#include "ui/lobby_events.h"

namespace {

// "Oct  5", five hours behind UTC.
std::string easternDay(uint64_t time) {
  constexpr time_t kBehind = 18'000;
  const time_t shifted = static_cast<time_t>(time) - kBehind;
  tm day{};
  char text[16] = "";
  if (gmtime_r(&shifted, &day)) getTimeFormat(&day, "%b %e", text, sizeof text);
  return text;
}

}  // namespace

void BingoGame::showBingoNoti(int type) {
  BingoBoard* board = BingoBoard::create();
  engine::Node *limit = nullptr, *over = nullptr;
  if (!board->build("event/bingo/bingoNoti.csb",
                    {{"btnClose", board->closing()}, {"limit_bg", limit}, {"comple_bg", over}})) {
    return;
  }
  limit->setVisible(type == Limit);
  over->setVisible(type != Limit);
  board->present();
  if (type == Limit) return;
  engine::setVisible(bannerNode_.get(), false);
  engine::raise(LobbyEvents::kRefreshMachines);
  closeBingoGage();
}

void BingoGame::showHelpNode() {
  BingoBoard* board = BingoBoard::create();
  engine::Label *span = nullptr, *end = nullptr;
  if (!board->build("event/bingo/bingoHelpNode.csb",
                    {{"btnClose", board->closing()}, {"txtDate1", span}, {"txtDate2", end}})) {
    return;
  }
  span->setText(easternDay(getStartTime()) + " ~ " + easternDay(getEndTime()) + " (EST)");
  end->setText(easternDay(getEndTime()) + ". (EST)");
  board->present();
}
