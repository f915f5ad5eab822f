#include "ui/top_bar.h"

#include <array>

#include "base/game_setting.h"
#include "base/spine_wrapper.h"
#include "base/times.h"
#include "engine/anim/action.h"
#include "model/analytics_events.h"
#include "model/game_user.h"
#include "model/place.h"
#include "ui/node_list.h"
#include "ui/parent_scene.h"
#include "ui/popups.h"
#include "ui/web_pages.h"

namespace act = engine::act;

namespace {
constexpr char kClick[] = "lobby/sound/button.mp3", kDealTimer[] = "special_deal_remaintime";
constexpr int kMenuZ = 10000;
constexpr float kMenuWay = 420, kMenuIn = 0.25f, kMenuOut = 0.15f;  // points, seconds

// Small lights on the bar. The narrow bar has some of its own.
struct Light {
  const char *node, *folder, *atlas, *skeleton, *narrow;  // null: the same
  float every;                                            // seconds; 0: always
};
constexpr Light kLights[] = {
    {"buyCoinBtn/spine", "topBuyCoin", "topBuyCoin", "171124_main_ui_top_eff_buycoin",
     "171124_main_ui_top_eff_buycoin_PAD", 0},
    {"buyGemBtn/spine", "topGem", "topGem", "171124_main_ui_top_gem", nullptr, 60},
    {"scratchBtn/spine", "scratcherEff", "scratcherEff", "171124_main_ui_top_scratch_eff", nullptr, 180},
    {"spineLine", "topEff", "topEff", "171124_main_ui_top_line_eff", "171124_main_ui_top_line_eff_pad", 30},
    {"levelXp/spine", "levelGaugeEff", "levelGaugeEff", "171107_main_ui_top_level_gauge_eff", nullptr, 0},
};

constexpr std::array kBuyButtons = {"buyCoinBtn", "btnSale", "btnSpecialDeal"};  // by TopBar::BuyButton

PopupArgs openedFrom(const char* place) {
  return {{"from", place}};
}
}  // namespace

bool TopBar::setTopLayer(engine::Node* top) {
  if (!top) return false;
  top_ = top;
  if (!findTopBar()) return false;
  const int place = GameUser::getInstance()->getPlace();
  setHomeButtonEnable(place == Place::SlotRoom || place == Place::VideoPoker);
  addEffects();
  sideMenu_->setZ(kMenuZ);
  sideMenu_->setVisible(false);
  sideMenuPlace_ = sideMenu_->position();
  ready_ = true;
  setTopInboxAlert();
  return true;
}

bool TopBar::findTopBar() {
  engine::Widget* button = nullptr;  // must be there; scenes and buyers of coins look it up by name
  engine::Node* icon = nullptr;
  engine::Label* time = nullptr;
  const auto buyCoin = [this] { onTouchBuyCoin(); };
  const auto menu = [this] { onTouchSideMenu(); };
  const bool whole = findNodes(top_, "top bar",
                               {{"toLobbyBtn", button},
                                {"buyCoinBtn", buyCoin},
                                {"buyCoin2Btn", buyCoin},
                                {"btnSale", [this] { onTouchBuyCoin(true); }},
                                {"btnSpecialDeal", buyCoin},
                                {"btnSpecialDeal/txtRemainTime", time},
                                {"buyGemBtn", button},
                                {"buyGem2Btn", [this] { onTouchBuyGem(); }},
                                {"coinBtn", icon},
                                {"scratchBtn", [this] { onTouchScratch(); }},
                                {"settingBtn", menu},
                                {"levelXp", button},
                                {"sideMenuLayer", sideMenu_}});
  const auto help = [this] { onTouchTalkPilu(); };
  const auto inbox = [this] { onTouchInbox(); };
  const auto settings = [this] { onTouchSetting(); };
  const auto bonus = [this] { onTouchDailyBonus(); };
  constexpr auto kOptional = NodeSlot::Optional;
  findNodes(sideMenu_, "side menu",
            {{"btnNeedHelp", help, kOptional},
             {"btnNeedHelpFake", help, kOptional},  // the fakes are a touch's margin around the buttons
             {"btnInbox", inbox, kOptional},
             {"btnInboxFake", inbox, kOptional},
             {"btnSettings", settings, kOptional},
             {"btnSettingsFake", settings, kOptional},
             {"btnDailyBonus", bonus, kOptional},
             {"btnDailyBonusFake", bonus, kOptional},
             {"btnFreeCoins", [this] { onTouchFBLike(); }, kOptional},
             {"btnClose", [this] { setVisibleSideMenu(false); }, kOptional}});
  return whole;
}

void TopBar::addEffects() {
  const bool narrow = GameSetting::getInstance()->isScreenHd();
  for (const Light& l : kLights) {
    const bool own = narrow && l.narrow;
    const std::string folder = std::string("motion/") + l.folder + (own ? "_hd/" : "/");
    if (engine::Node* holder = node(l.node)) {
      SpineWrapper::create(folder + (own ? l.narrow : l.skeleton) + ".skel", folder + l.atlas + ".atlas", holder,
                           "animation", l.every);
    }
  }
}

void TopBar::setHomeButtonEnable(bool bright) {
  if (auto* home = node<engine::Widget>("toLobbyBtn")) home->setBright(bright);
}

void TopBar::setButtonEnabled(bool on) {
  for (const char* name : {"buyCoinBtn", "buyGemBtn", "sideMenuLayer/btnInbox", "sideMenuLayer/btnInboxFake",
                           "sideMenuLayer/btnDailyBonus", "sideMenuLayer/btnDailyBonusFake", "buyCoin2Btn",
                           "buyGem2Btn", "btnSpecialDeal", "btnSale"}) {
    if (auto* button = node<engine::Widget>(name)) button->setEnabled(on);
    if (auto* button = node<engine::Button>(name)) button->setBright(on);
  }
}

void TopBar::setTopInboxAlert() {
  engine::setVisible(node("imgInboxAlert"), GameUser::getInstance()->getGiftCount() > 0);
}

// ---- side menu ----

void TopBar::setVisibleSideMenu(bool on) {
  if (!sideMenu_ || on == isSideMenuOpen()) return;
  const engine::Vec2 outside{sideMenuPlace_.x + kMenuWay, sideMenuPlace_.y};
  sideMenu_->stopActions();
  setTouchPopupLayer(on);
  if (!on) return sideMenu_->run(act::seq({act::moveTo(kMenuOut, outside), act::hide()}));
  showInboxCount();
  if (!sideMenu_->visible()) sideMenu_->setPosition(outside);
  sideMenu_->setVisible(true);
  sideMenu_->run(act::ease(engine::Curve::CubicOut, act::moveTo(kMenuIn, sideMenuPlace_)));
}

void TopBar::setTouchPopupLayer(bool on) {
  if (TouchPopupLayer* old = menuSheet_.get()) old->closePopup();
  menuSheet_ = on && top_ ? TouchPopupLayer::create() : nullptr;
  if (!menuSheet_) return;
  menuSheet_.get()->setCloseCallback([this](TouchPopupLayer*) { setVisibleSideMenu(false); });
  menuSheet_.get()->letThrough(scene_.buttonsBesideMenu());
  top_->add(menuSheet_.get());
}

void TopBar::showInboxCount() {
  const int gifts = GameUser::getInstance()->getGiftCount();
  engine::setVisible(sideMenu_->child("imgInboxCntBg"), gifts > 0);
  engine::setVisible(sideMenu_->child("txtInboxCnt"), gifts > 0);
  engine::setText(sideMenu_->child("txtInboxCnt"), std::to_string(gifts));
}

void TopBar::onTouchSideMenu() {
  scene_.playButtonSound(kClick);
  setVisibleSideMenu(!isSideMenuOpen());
}

void TopBar::onTouchHelp() {
  scene_.playButtonSound(kClick);
  openPopup("support", {{"from", 1}});
}

void TopBar::onTouchTalkPilu() {
  setVisibleSideMenu(false);
  onTouchHelp();
}

void TopBar::onTouchInbox() {
  scene_.playButtonSound(kClick);
  setVisibleSideMenu(false);
  scene_.showInBoxLayer();
}

void TopBar::onTouchSetting() {
  scene_.playButtonSound(kClick);
  setVisibleSideMenu(false);
  openPopup("settings");
}

void TopBar::onTouchDailyBonus() {
  scene_.playButtonSound(kClick);
  setVisibleSideMenu(false);
  openPopup("dailyBonus", {{"inbox", 1}});
}

void TopBar::onTouchFBLike() {
  scene_.playButtonSound(kClick);
  setVisibleSideMenu(false);
  openCommunityPage();
}

// ---- shops ----

void TopBar::onTouchBuyCoin(bool sale) {
  FBEvent::logEvent(GameUser::getInstance()->getPlace() == Place::Lobby ? "m_Touch_lobby_buycoins"
                                                                        : "m_Touch_slots_buycoins");
  scene_.playButtonSound(kClick);
  openPopup("coinShop", {{"from", "Buy"}, {"sale", sale}});
}

void TopBar::onTouchBuyGem() {
  scene_.playButtonSound(kClick);
  openPopup("gemShop", openedFrom("Buy"));
}

void TopBar::onTouchScratch() {
  scene_.playButtonSound(kClick);
  openPopup("scratch");
}

int TopBar::getBuyButtonType() const {
  const GameUser* player = GameUser::getInstance();
  if (player->getSpecialDealType() > 1) return SpecialDeal;
  return player->isSale() ? Sale : Plain;
}

int64_t TopBar::getSpecialDealRemainTime() const {
  const GameUser* player = GameUser::getInstance();
  switch (player->getSpecialDealType()) {
    case 2:
      return player->getRemainMvpTime();
    case 3:
      return player->remainGreatWinOfferTime(0);
    case 4:
      return player->getRemainStepUpTime();
    default:
      return 0;
  }
}

void TopBar::setTopBuyButtonChange() {
  if (!ready_) return;
  scene_.timers().cancel(kDealTimer);
  buyButton_ = getBuyButtonType();
  for (int i = 0; i < int(kBuyButtons.size()); ++i) engine::setVisible(node(kBuyButtons[i]), i == buyButton_);
  if (buyButton_ == SpecialDeal) {
    engine::setText(node("btnSpecialDeal/txtRemainTime"), getTimeString(getSpecialDealRemainTime()));
  }
  if (buyButton_ != Plain) scene_.timers().every(kDealTimer, 1, [this](float s) { onScheduleSpecialDealTime(s); });
}

void TopBar::stop() {
  scene_.timers().cancel(kDealTimer);
}

void TopBar::onScheduleSpecialDealTime(float) {
  const int type = getBuyButtonType();
  if (type != buyButton_ || type == Plain) return setTopBuyButtonChange();
  const VIP* vip = GameUser::getInstance()->getVIP();
  const int64_t left = type == Sale ? (vip ? vip->getRemainDealTime() : 0) : getSpecialDealRemainTime();
  if (type == SpecialDeal) engine::setText(node("btnSpecialDeal/txtRemainTime"), getTimeString(left));
  if (left <= 0) setTopBuyButtonChange();
}
