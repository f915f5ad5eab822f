#pragma once

// The bar along a scene's upper edge: its buttons, its side menu, and which of the buttons that sell coins is shown.
// Its figures are the business of TopCounters. Every ParentScene has one; without a bar, or without the node, nothing
// happens.
#include <cstdint>
#include <string_view>

#include "engine/widgets/widgets.h"
#include "ui/touch_popup_layer.h"

class ParentScene;

class TopBar {
 public:
  // Exactly one of the three buttons that sell coins is shown.
  enum BuyButton : int { Plain = 0, Sale = 1, SpecialDeal = 2 };

  explicit TopBar(ParentScene& scene) : scene_(scene) {}

  // False when a needed node is missing: the log names it, and the nodes after it stay as they are.
  bool setTopLayer(engine::Node* top);
  engine::Node* getTopLayer() const { return top_; }
  template <class T = engine::Node>
  T* node(std::string_view path) const {  // "toLobbyBtn", "sideMenuLayer/btnInbox"
    return top_ ? top_->find<T>(path) : nullptr;
  }
  void setHomeButtonEnable(bool bright);
  void setButtonEnabled(bool on);  // all that sells or gives, around a spin
  void setTopInboxAlert();

  void setVisibleSideMenu(bool on);  // slides in from the right; a touch beside it closes it
  void setTouchPopupLayer(bool on);  // the sheet behind the open menu
  bool isSideMenuOpen() const { return static_cast<bool>(menuSheet_); }

  void setTopBuyButtonChange();
  void onScheduleSpecialDealTime(float elapsed);
  int getBuyButtonType() const;              // what the player's record asks for now
  int64_t getSpecialDealRemainTime() const;  // seconds
  void stop();                               // the scene leaves the stage

  void onTouchBuyCoin(bool sale = false);  // whether the shop opens on it
  void onTouchBuyGem();
  void onTouchScratch();
  void onTouchSideMenu();
  void onTouchTalkPilu();
  void onTouchHelp();
  void onTouchInbox();
  void onTouchSetting();
  void onTouchDailyBonus();
  void onTouchFBLike();

 private:
  bool findTopBar();
  void addEffects();
  void showInboxCount();

  ParentScene& scene_;
  engine::Node *top_ = nullptr, *sideMenu_ = nullptr;
  engine::Vec2 sideMenuPlace_;
  engine::Weak<TouchPopupLayer> menuSheet_;  // behind the open side menu
  bool ready_ = false;                       // all its nodes are there
  int buyButton_ = Plain;
};
