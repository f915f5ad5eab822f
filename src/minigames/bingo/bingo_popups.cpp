// The small screens around the bingo card: invitations, notice, help, the five stages, the draw shop and the prize.
#include <ctime>

#include "base/game_setting.h"
#include "base/numbers.h"
#include "base/times.h"
#include "engine/anim/action.h"
#include "engine/io/store.h"
#include "engine/widgets/views.h"
#include "minigames/bingo/bingo_effects.h"
#include "minigames/bingo/bingo_game.h"
#include "model/game_user.h"
#include "session/facebook/fb_api.h"
#include "slot/core/offers/store_purchase.h"
#include "ui/lobby_events.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/progressing_layer.h"
#include "ui/scene_resource.h"

namespace act = engine::act;

namespace {

// A popup that is nothing but its scene file.
class Board : public PopupLayer {
 public:
  static Board* create() { return engine::make<Board>(); }
  using PopupLayer::build;
  using PopupLayer::root;

  std::function<void()> closing() {
    return [this] { closePopup(false); };
  }
  void present(const char* sound = "bingo_common_popup") {
    presentPopup(this);
    bingo::playEffectSound(sound);
  }
};

// "Oct  5", five hours behind UTC.
std::string easternDay(uint64_t time) {
  constexpr time_t kBehind = 18'000;
  const time_t shifted = static_cast<time_t>(time) - kBehind;
  tm day{};
  char text[16] = "";
  if (gmtime_r(&shifted, &day)) getTimeFormat(&day, "%b %e", text, sizeof text);
  return text;
}

void shareFacebook(int64_t reward) {
  constexpr int kWinStory = 4;
  const GameUser* player = GameUser::getInstance();
  if (!player->isFacebookUser()) return;
  FBApi::getInstance()->sendOpenGraph(kWinStory, {{"userid", player->getFirstName()}, {"coin", std::to_string(reward)}},
                                      "");
}

class DrawShop : public PopupLayer {
 public:
  using PopupLayer::init;
  bool init(const std::function<void()>& close) {
    if (!PopupLayer::init() || !build("event/bingo/bingoDrawShop.csb",
                                      {{"btnClose", close},
                                       {"btnReturn", close},
                                       {"bronzePack/btnBronze", bronzeButton_},
                                       {"bronzePack/btnBronze", [this] { buy("com.tobrakin.quillora.9900001"); }},
                                       {"goldPack/btnGold", goldButton_},
                                       {"goldPack/btnGold", [this] { buy("com.tobrakin.quillora.9900002"); }}})) {
      return false;
    }
    on(StorePurchase::kEnded, [this](engine::Event&) { setWaiting(false); });  // a credited one has closed the shop
    shopWait_ = ProgressingLayer::over(this);
    return shopWait_ != nullptr;
  }

 private:
  void buy(const char* product) {
    setWaiting(true);
    StorePurchase purchase{.productId = product};
    engine::raise(StorePurchase::kEvent, purchase);
    if (!purchase.taken) setWaiting(false);
  }
  void setWaiting(bool on) {
    shopWait_->setTimeOut(999);
    shopWait_->setVisible(on);
    bronzeButton_->setEnabled(!on);
    goldButton_->setEnabled(!on);
  }

  engine::Button *bronzeButton_ = nullptr, *goldButton_ = nullptr;
  ProgressingLayer* shopWait_ = nullptr;
};

}  // namespace

// ---- invitations ----

void BingoGame::showStartNodeLobby() {
  if (getLeftDraws() >= 10) showStartNode("bingo_start_show_lobby_time_", 1800, true);
}

void BingoGame::showStartNodeSlot() {
  if (getLeftDraws() >= kMostDraws) showStartNode("bingo_start_show_slot_time_", 86400, false);
}

// At most once in `pause` seconds for each player.
void BingoGame::showStartNode(const char* key, int64_t pause, bool inLobby) {
  const std::string own = key + GameUser::getInstance()->getUserId();
  const auto now = static_cast<double>(getTimeSec());
  if (now - engine::store().getDouble(own) < static_cast<double>(pause)) return;
  engine::store().setDouble(own, now);
  Board* board = Board::create();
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
  some->setVisible(getLeftDraws() < kMostDraws);
  most->setVisible(!some->visible());
  engine::setText(some->child("bmDraws"), std::to_string(getLeftDraws()));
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

// ---- notice and help ----

void BingoGame::showBingoNoti(int type) {
  Board* board = Board::create();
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
  Board* board = Board::create();
  engine::Label *span = nullptr, *end = nullptr;
  if (!board->build("event/bingo/bingoHelpNode.csb",
                    {{"btnClose", board->closing()}, {"txtDate1", span}, {"txtDate2", end}})) {
    return;
  }
  span->setText(easternDay(getStartTime()) + " ~ " + easternDay(getEndTime()) + " (EST)");
  end->setText(easternDay(getEndTime()) + ". (EST)");
  board->present();
}

// ---- the five stages ----

void BingoGame::showStageNode(bool withCompletion) {
  if (!infoLoaded) return;
  closeStageNode();
  Board* board = Board::create();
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

// ---- the draw shop ----

void BingoGame::showBingoShop() {
  shop_ = engine::make<DrawShop>([this] { closeBingoShop(); });
  presentPopup(shop_.get());
}

void BingoGame::closeBingoShop() {
  if (PopupLayer* shop = std::exchange(shop_, nullptr).get()) shop->closePopup(false);
  if (view_) playBingoBgm(false);
  closeBingoGameNode();
}

// ---- the prize ----

void BingoGame::showBingoResult() {
  Board* board = Board::create();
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
