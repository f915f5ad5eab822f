#pragma once

// What the popups of the VIP club share: the pictures of the classes, the two coupons, sounds and ways of showing.
#include <string>

#include "engine/gfx/picture.h"
#include "model/vip.h"
#include "ui/popup_layer.h"
#include "ui/popups.h"

namespace club {

enum Class : int { Silver = 20, Gold = 30, Platinum = 40, Diamond = 80, BlackDiamond = 90, VVip = 200 };
constexpr int kClassStep = 10;

// File names, each "" for a number that has no such picture.
std::string getClassBigImage(int vipClass);
std::string getClassSmallImage(int vipClass);
std::string getGradeImage(int vipClass);
// Frames of the shop and of the congratulation. These have none for black diamond, and show its picture for VVIP.
std::string classFrame(const char* prefix, int vipClass);
void setPicture(engine::Node* sprite, const std::string& picture);  // "" or no sprite: nothing changes

struct Coupon {
  enum Kind : int { None = 0, Plus = 1, Vip = 2 };
  static constexpr engine::Color kInk{210, 0, 0}, kSpentInk{127, 127, 127};

  int count = 0, used = 0, percent = 0;
  int64_t remainTime = 0;

  static Coupon of(Kind kind);  // the player's; all 0 without a VIP record
  int left() const { return count - used; }
  bool granted() const { return count > 0 || used >= 1; }
  bool usable() const { return left() >= 1 && remainTime > 0; }
};

VIP* record();                           // the player's; null before the login
std::string amountText(int64_t amount);  // "1,500"; 0 for less than nothing
std::string percentText(int percent);    // "15%"
uint64_t amountOf(std::string text);     // of "+1,500"; 0: no number
void playSound(const char* name);
void setUsable(engine::Widget* widget, bool on);  // enabled and bright, or neither

// ---- kept for others: the game itself calls none of these ----
std::string getCouponLeftTime(int64_t time);  // "December 05"

}  // namespace club

class ClubPopup : public PopupLayer {
 public:
  bool getInitComplete() override { return shownAtOnce_ || PopupLayer::getInitComplete(); }

 protected:
  void showAtOnce(engine::Node* parent);  // without growing in
  // After showing: a background node of that name stands on the parent's lower edge.
  void standOn(const char* background);
  void stretchForWideScreen();
  // Closes, and the named popup takes this one's place in the lobby's queue if it can be made.
  void replaceBy(const char* popup, const PopupArgs& args);
  void goToLounge();
  void goToCoinShop();
  void useCoupon(club::Coupon::Kind kind);  // in the shop that takes it; None: in the coin shop

 private:
  bool shownAtOnce_ = false;
};
