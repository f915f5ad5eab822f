// All that stands below the top bar: built on the way in, torn down on the way out.
#include "base/game_setting.h"
#include "base/spine_wrapper.h"
#include "engine/anim/action.h"
#include "engine/scenefile/scenefile.h"
#include "lobby/lobby_scene.h"
#include "model/analytics_events.h"
#include "model/game_user.h"
#include "model/vip_def.h"
#include "ui/lobby_events.h"
#include "ui/node_list.h"
#include "ui/popups.h"

namespace act = engine::act;

namespace {

constexpr float kMenuWay = 266, kMenuTime = 0.2f, kMenuStretch = 0.1f;  // points, seconds

}  // namespace

bool LobbyScene::createSlotLobbyLayer() {
  removeSlotLobbyLayer();  // what an earlier try has left
  const bool tall = GameSetting::getInstance()->isScreenHd();
  slotLobbyLayer_ = engine::loadScene(tall ? "lobby_hd/slotLobbyLayer.csb" : "lobby/slotLobbyLayer.csb");
  if (!slotLobbyLayer_) return false;
  mainSceneNode_->add(slotLobbyLayer_, 0);
  slotLobbyLayer_->setPosition({mainSceneNode_->size().w / 2, mainSceneNode_->size().h / 2});
  engine::Node* sky = nullptr;
  const bool whole = findNodes(slotLobbyLayer_, "lobby",
                               {{"spineBg", sky},
                                {"slots", slotScrollView_},
                                {"btnInbox", [this] { onTouchInbox(); }},
                                {"btnFriends", [this] { onTouchFriend(); }},
                                {"gotoOnePageBtn", gotoOnePageBtn_, NodeSlot::Optional}});
  if (!whole || !initSideMenu()) return false;
  SpineWrapper::create("motion/lobbySkin/Lobby_skin_default.skel", "motion/lobbySkin/lobbySkin.atlas", sky, "loop", 0);
  setGameSkin(GameSetting::getInstance()->getGameSkin());
  setUserInfo();
  if (!createDailySpinAndAdLayer() || !initMultiBanner()) return false;

  if (gotoOnePageBtn_) {
    gotoOnePageBtn_->onClick([this](engine::Widget*) {
      setSlotScrollViewPos({0, 0}, false);
      slotScrollView_->scroll(0, 1, true);
    });
  }
  refreshSlotView();
  setSlotScrollViewPos(slotScrollPos_, true);
  slotScrollView_->onScroll([this](engine::ScrollView* view, engine::Scroll event) {
    if (event != engine::Scroll::Scrolling) return;
    clearRemoveSlotItem();
    setSlotScrollViewPos(view->inner()->position(), false);
  });
  engine::raise(LobbyEvents::kBuilt, *slotLobbyLayer_);
  return slotLobbyLayerReady_ = initLuckyVaultLayer();
}

void LobbyScene::removeSlotLobbyLayer() {
  if (!slotLobbyLayer_) return;
  slotCells_.clear();
  rankTabs_.fill(nullptr);
  slotLobbyLayer_->removeFromParent();
  slotLobbyLayer_ = nullptr;
  slotScrollView_ = nullptr;
  slotLobbyLayerReady_ = false;
}

void LobbyScene::showSlotLobbyLayer() {
  closeVideoLobbyLayer();
  setHomeButtonEnable(false);
  engine::setVisible(slotLobbyLayer_, true);
}

// ---- The side menu

bool LobbyScene::initSideMenu() {
  engine::Button *vip = nullptr, *poker = nullptr;
  if (!findNodes(slotLobbyLayer_, "lobby",
                 {{"sideMenuLayer", sideMenuLayer_},
                  {"sideMenuLayer/btnOpen", btnOpen_},
                  {"sideMenuLayer/btnClose", btnClose_},
                  {"sideMenuLayer/vipNode/btnVipReward", vip},
                  {"sideMenuLayer/videoPokerNode/btnVideoPoker", poker},
                  {"sideMenuLayer/btnPopular", rankTabs_[0]},
                  {"sideMenuLayer/btnClassic", rankTabs_[1]},
                  {"sideMenuLayer/btnFavorites", rankTabs_[2]}})) {
    return false;
  }
  btnOpen_->onClick([this](engine::Widget*) { slideSideMenu(true); });
  btnClose_->onClick([this](engine::Widget*) { slideSideMenu(false); });
  for (int tab = 0; tab < int(rankTabs_.size()); ++tab) {
    rankTabs_[tab]->onClick([this, tab](engine::Widget*) { selectRankTab(tab); });
  }
  refreshVIPCoupon();
  vip->onClick([this](engine::Widget*) { onTouchVIP(); });
  poker->onClick([this](engine::Widget*) { onTouchVideoPoker(); });
  return setDownloadLayer(LobbyModel::getInstance()->getVideoPokerItem(), poker, {36, 84});
}

void LobbyScene::slideSideMenu(bool open) {
  btnOpen_->setEnabled(false);
  btnClose_->setEnabled(false);
  btnOpen_->setVisible(!open);
  btnClose_->setVisible(open);
  const auto slide = [open](engine::Node* node, const engine::ActionPtr& ready) {
    const engine::ActionPtr move = act::moveBy(kMenuTime, {open ? kMenuWay : -kMenuWay, 0});
    const engine::ActionPtr stretch =
        act::seq({act::scaleTo(kMenuStretch, 1.05f, 1), act::scaleTo(kMenuStretch, 1, 1)});
    engine::run(node, open ? act::seq({move, stretch, ready}) : act::seq({stretch, move, ready}));
  };
  slide(sideMenuLayer_, act::call([this] {
          btnOpen_->setEnabled(true);
          btnClose_->setEnabled(true);
        }));
  slide(slotLobbyLayer_->child("xmasBanner"), act::delay(0));  // the quest's tab stands with the menu's
}

void LobbyScene::changeSideBarOpenCloseImg() {
  static constexpr const char* kNames[] = {"popular", "classic", "favorite"};
  const std::string picture = std::string("lobby/sideMenu/tab_") + kNames[slotRankTab_];
  for (engine::Button* b : {btnOpen_, btnClose_}) b->setPictures(picture + "01.png", picture + "02.png");
}

// ---- Buttons that open what others own

void LobbyScene::onTouchFriend() {
  playButtonSound(kClick);
  FBEvent::logEvent("m_Touch_lobby_FriendsButton");
  openPopup("friends");
}

void LobbyScene::refreshVIPCoupon() {
  constexpr int kBronze = 10;
  const VIP* record = GameUser::getInstance()->getVIP();
  auto* button =
      slotLobbyLayer_ ? slotLobbyLayer_->find<engine::Button>("sideMenuLayer/vipNode/btnVipReward") : nullptr;
  if (button) button->setPictures(getVipClassImage(record ? record->getClass() : kBronze));
}

void LobbyScene::onTouchVIP() {
  playButtonSound(kClick);
  openPopup("vipHome");
}
