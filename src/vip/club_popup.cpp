#include "vip/club_popup.h"

#include <ctime>

#include "base/game_setting.h"
#include "base/numbers.h"
#include "base/sound_manager.h"
#include "base/times.h"
#include "engine/app/stage.h"
#include "engine/core/log.h"
#include "model/game_user.h"

namespace club {
namespace {

struct Stems {
  int vipClass;
  const char *usual, *big = usual, *grade = usual, *frame = usual;
};
constexpr Stems kStems[] = {{10, "bronze"},
                            {20, "silver"},
                            {30, "gold"},
                            {40, "platinum"},
                            {50, "sapphire"},
                            {60, "ruby"},
                            {70, "emerald"},
                            {80, "diamond"},
                            {90, "black_diamond", "black_diamond", "blackdiamond", nullptr},
                            {200, "vvip", "VVIP", "vvip", "black_diamond"}};

std::string pictureOf(const char* prefix, const char* Stems::*stem, int vipClass) {
  for (const Stems& row : kStems) {
    if (row.vipClass == vipClass && row.*stem) return std::string(prefix) + row.*stem + ".png";
  }
  return "";
}

}  // namespace

std::string getClassBigImage(int vipClass) {
  return pictureOf("vip/common/card_B_", &Stems::big, vipClass);
}

std::string getClassSmallImage(int vipClass) {
  return pictureOf("vip/common/sm_", &Stems::usual, vipClass);
}

std::string getGradeImage(int vipClass) {
  return pictureOf("vip/benefit/", &Stems::grade, vipClass);
}

std::string classFrame(const char* prefix, int vipClass) {
  return pictureOf(prefix, &Stems::frame, vipClass);
}

void setPicture(engine::Node* node, const std::string& picture) {
  if (auto* sprite = dynamic_cast<engine::Sprite*>(node); sprite && !picture.empty()) sprite->setPicture(picture);
}

Coupon Coupon::of(Kind kind) {
  const VIP* vip = record();
  if (!vip || kind == None) return {};
  if (kind == Plus)
    return {vip->getCoupon1Cnt(), vip->getCoupon1Use(), vip->getCoupon1Per(), vip->getCoupon1RemainTime()};
  return {vip->getCoupon2Cnt(), vip->getCoupon2Use(), vip->getCoupon2Per(), vip->getCoupon2RemainTime()};
}

VIP* record() {
  return GameUser::getInstance()->getVIP();
}

std::string amountText(int64_t amount) {
  return getCurrencyString(static_cast<uint64_t>(std::max<int64_t>(amount, 0)));
}

std::string percentText(int percent) {
  return engine::strf("%d%%", percent);
}

uint64_t amountOf(std::string text) {
  std::erase(text, ',');
  return scanNumber<uint64_t>(text).value_or(0);
}

std::string getCouponLeftTime(int64_t time) {
  const time_t seconds = time;
  tm local{};
  localtime_r(&seconds, &local);
  char text[256];
  getTimeFormat(&local, "%B %d", text, sizeof text);
  return text;
}

void playSound(const char* name) {
  SoundManager::getInstance()->playEffectSound(engine::strf("vip/sounds/%s.mp3", name), false, 1);
}

void setUsable(engine::Widget* widget, bool on) {
  widget->setEnabled(on);
  widget->setBright(on);
}

}  // namespace club

void ClubPopup::showAtOnce(engine::Node* on) {
  PopupLayer::showPopup(on);
  stopActions();
  const engine::Size room = on ? on->size() : engine::stage().design();
  setPosition({room.w / 2, room.h / 2});
  setVisible(true);
  shownAtOnce_ = true;
}

void ClubPopup::standOn(const char* background) {
  const engine::Node* node = root()->child(background);
  if (node && parent()) root()->setY((node->size().h - parent()->size().h) / 2);
}

void ClubPopup::stretchForWideScreen() {
  if (!GameSetting::getInstance()->isScreenHd()) root()->setScale(1.2f, 1.1f);
}

void ClubPopup::replaceBy(const char* popup, const PopupArgs& args) {
  if (PopupLayer* next = createPopup(popup, args)) {
    switchPopup(next);
    presentPopup(next);
  }
  closePopup(false);
}

void ClubPopup::goToLounge() {
  replaceBy("vipHome", {});
}

void ClubPopup::goToCoinShop() {
  replaceBy("coinShop", {{"from", "Buy"}});
}

void ClubPopup::useCoupon(club::Coupon::Kind kind) {
  if (kind == club::Coupon::Plus) return replaceBy("vipShop", {{"coupon", static_cast<int>(kind)}});
  if (kind == club::Coupon::Vip) return replaceBy("coinShop", {{"from", "Buy"}, {"coupon", 1}});
  goToCoinShop();
}
