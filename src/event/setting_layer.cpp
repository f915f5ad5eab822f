#include "event/setting_layer.h"

#include "base/game_setting.h"
#include "base/sound_manager.h"
#include "base/system_util.h"
#include "model/game_user.h"
#include "model/one_signal_push_manager.h"
#include "model/place.h"
#include "session/login_protocol.h"
#include "slot/core/machine/step_engine.h"
#include "ui/friend_image_cache.h"
#include "ui/popups.h"
#include "ui/web_pages.h"

namespace {

constexpr char kInviteSubject[] = "Let's play Quillora!";
constexpr float kPhotoRadius = 40;

GameSetting& setting() {
  return *GameSetting::getInstance();
}

void playMusicAgain() {
  SoundManager* sounds = SoundManager::getInstance();
  const int place = GameUser::getInstance()->getPlace();
  if (place == Place::SlotRoom) engine::raise(StepEngine::kMusicEvent);
  if (place != Place::Lobby) return;
  if (!sounds->isLoaded() || !sounds->getSlotName().empty()) sounds->load(0, "Main Lobby", "lobby");
  sounds->playBGM("lobby", true);
}

}  // namespace

bool SettingLayer::init() {
  if (!PopupLayer::init() || !findParts()) return false;
  dim_->setVisible(false);
  setting().isFacebookUser() ? showFacebookUser() : showGuest();
  engine::setText(root()->child("txtAppVersion"), SystemUtil::getInstance()->getAppFullVersion());
  return true;
}

bool SettingLayer::findParts() {
  engine::Button *sound = nullptr, *push = nullptr;
  engine::Layout* photo = nullptr;
  engine::Node* needed = nullptr;
  const auto text = [] { SystemUtil::getInstance()->SendSMS("", getInviteMessage().c_str()); };
  const auto mail = [] { SystemUtil::getInstance()->SendMail("", kInviteSubject, getInviteMessage().c_str()); };
  const auto connect = [this] { ask("facebookLogin"); };
  const auto why = [this] { ask("facebook"); };
  if (!build("popup/setting/SettingLayer.csb", {{"closeBtn", [this] { closePopup(false); }},
                                                {"signOutBtn", [this] { onTouchSignOutBtn(); }},
                                                {"rateusBtn", openStorePage},
                                                {"updateBtn", openStorePage},
                                                {"btnService", [] { openWebPage("/terms.php"); }},
                                                {"sndCtrl", sound},
                                                {"sndCtrl", [this](engine::Widget* w) { onTouchSndBtn(w); }},
                                                {"notiCtrl", push},
                                                {"notiCtrl", [this](engine::Widget* w) { onTouchNotiBtn(w); }},
                                                {"textBtn", text},
                                                {"emailBtn", mail},
                                                {"connBtn", connect},
                                                {"conn2Btn", connect},
                                                {"whyBtn", why},
                                                {"why2Btn", why},
                                                {"userText", name_},
                                                {"userIdText", key_},
                                                {"profileLayout", photo},
                                                {"profileLayout/profileSpr", needed},
                                                {"profileBg", needed},
                                                {"txtAppVersion", needed},
                                                {"imgDim", dim_}})) {
    return false;
  }
  photo->setClipCircle(kPhotoRadius);
  sound->setPressZoom(false);
  sound->setBright(setting().isEnabledSound());
  push->setPressZoom(false);
  push->setBright(setting().isEnabledPush());
  return true;
}

void SettingLayer::showOnly(bool facebook) {
  for (const char* node : {"signOutBtn", "textBtn", "emailBtn", "profileBg", "profileLayout", "rim"}) {
    root()->child(node)->setVisible(facebook);
  }
  for (const char* node : {"userIdText", "connBtn", "whyBtn", "conn2Btn", "why2Btn"}) {
    root()->child(node)->setVisible(!facebook);
  }
}

void SettingLayer::showFacebookUser() {
  showOnly(true);
  name_->setY(162);
  engine::setText(name_, GameUser::getInstance()->getFirstName());
  FriendImageCache::show(GameUser::getInstance()->getUserId(), FriendImageCache::FRIEND,
                         root()->find<engine::Sprite>("profileLayout/profileSpr"));
}

// The texts move to where a photo would be.
void SettingLayer::showGuest() {
  constexpr float kPhotoRoom = 100;
  showOnly(false);
  FriendImageCache::showDefault(root()->find<engine::Sprite>("profileLayout/profileSpr"));
  name_->setPosition({name_->position().x - kPhotoRoom, 180});
  key_->setPosition({key_->position().x - kPhotoRoom, 146});
  engine::setText(name_, setting().getGuestNickName());
  const std::string key = setting().getGuestUserKey();
  engine::setText(key_, key.empty() ? "" : "User Key : " + key);
}

void SettingLayer::onTouchSndBtn(engine::Widget* control) {
  const bool on = !setting().isEnabledSound();
  control->setBright(on);
  setting().setEnableSound(on);
  if (on) return playMusicAgain();
  SoundManager::getInstance()->stopAllEffect();
  SoundManager::getInstance()->stopBGM();
}

void SettingLayer::onTouchNotiBtn(engine::Widget* control) {
  const bool on = !setting().isEnabledPush();
  control->setBright(on);
  setting().setPushNotiCheck(true);
  setting().setEnablePush(on);
  OneSignalPushManager::getInstance()->registerPushNotification(on);
}

std::string SettingLayer::getInviteMessage() {
  return "Hey! Let's hit some slots with me at Quillora! It's so much fun!,"
         "https://play.google.com/store/apps/details?id=com.tobrakin.quillora"
         " Let's play Quillora!";
}

void SettingLayer::ask(const char* popup) {
  dim_->setVisible(true);
  PopupLayer* prompt = createPopup(popup);
  if (prompt) prompt->setAddBgImg(false);
  presentPopup(prompt, [dim = engine::Weak<engine::Node>(dim_)](int) { engine::setVisible(dim.get(), false); });
}

void SettingLayer::onTouchSignOutBtn() {
  dim_->setVisible(true);
  SignoutLayer* question = SignoutLayer::create();
  if (question) question->setAddBgImg(false);
  presentPopup(question, [dim = engine::Weak<engine::Node>(dim_)](int result) {
    if (result != 1) return engine::setVisible(dim.get(), false);
    LoginProtocol::getInstance()->logout();
    LoginProtocol::getInstance()->replaceLoadingScene(true);
  });
}

bool SignoutLayer::init() {
  return PopupLayer::init() && build("popup/login/SignOutLayer.csb", {{"signOutBtn", [this] { closeWith(1); }},
                                                                      {"cancelBtn", [this] { closeWith(0); }}});
}
