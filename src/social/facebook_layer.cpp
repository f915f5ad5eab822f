#include "social/facebook_layer.h"

#include "base/game_setting.h"
#include "base/times.h"
#include "model/game_user.h"
#include "social/login_facebook_layer.h"
#include "ui/popups.h"

bool FacebookLayer::init() {
  engine::CheckBox* notToday = nullptr;
  const auto close = [this] { closePopup(); };
  if (!PopupLayer::init() ||
      !build("popup/guest/FacebookLayer.csb", {{"closeBtn", close},
                                               {"noBtn", close},
                                               {"connectBtn", [] { presentPopup(LoginFacebookLayer::create()); }},
                                               {"onedayCheck", notToday}}))
    return false;
  notToday->setSelected(false);
  notToday->onSelect([](engine::CheckBox*, bool ticked) {
    GameSetting::getInstance()->setLastFBConnectNotiTime(ticked ? getTimeSec() : 0);
  });
  GameSetting& setting = *GameSetting::getInstance();
  if (setting.isLastFBConnectNoti()) setting.setLastUserLevel(GameUser::getInstance()->getLevel() + 1);  // once a level
  return true;
}
