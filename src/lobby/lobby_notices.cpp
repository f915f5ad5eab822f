#include "lobby/lobby_notices.h"

#include "base/numbers.h"
#include "lobby/lobby_scene.h"
#include "model/game_user.h"
#include "ui/scene_resource.h"
#include "ui/web_pages.h"

bool UpdateAppLayer::init() {
  engine::Label* reward = nullptr;
  if (!PopupLayer::init() ||
      !build("popup/install/UpdateLayer.csb", {{"updateBtn", openStorePage}, {"txtReward", reward}}))
    return false;
  reward->setText(getCurrencyString(static_cast<uint64_t>(GameUser::getInstance()->getUpdateReward())));
  return true;
}

bool WelcomeBackLayer::init() {
  const auto collect = [this] {
    if (auto* lobby = dynamic_cast<LobbyScene*>(SceneResource::getInstance()->getCurrentScene())) {
      lobby->refrehsInboxBadge();
    }
    closePopup();
  };
  if (!PopupLayer::init() ||
      !build("popup/bonus/welcomeBack/WelcomeBackLayer.csb", {{"payText", payText_}, {"collectBtn", collect}}))
    return false;
  payText_->setText("$0");
  return true;
}

void WelcomeBackLayer::setPay(uint64_t pay) {
  payText_->setText(getCurrencyString(pay, "$ "));
}

bool MissingFreespinLayer::init() {
  return PopupLayer::init() && build("popup/message/MissingFreeSpinLayer.csb", {{"playBtn", [this] { closeWith(1); }}});
}
