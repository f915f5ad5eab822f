#pragma once

// Who the player is, sound and notifications, invitations, the store page, and the way out of an account. Guests open
// "facebookLogin" (sign in there) and "facebook" (what it is good for) from here.
#include <string>

#include "ui/popup_layer.h"

class SettingLayer : public PopupLayer {
 public:
  static SettingLayer* create() { return engine::make<SettingLayer>(); }
  bool init() override;
  static std::string getInviteMessage();

 private:
  bool findParts();
  void showFacebookUser();
  void showGuest();
  void showOnly(bool facebook);

  void onTouchSndBtn(engine::Widget* control);
  void onTouchNotiBtn(engine::Widget* control);
  void onTouchSignOutBtn();
  void ask(const char* popup);  // for a connection to Facebook

  engine::Node *dim_ = nullptr, *name_ = nullptr, *key_ = nullptr;
};

// Result 1: the player signs out.
class SignoutLayer : public PopupLayer {
 public:
  static SignoutLayer* create() { return engine::make<SignoutLayer>(); }
  bool init() override;
};
