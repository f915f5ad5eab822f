#include "app/quillora_app.h"

#include <cmath>

#include "app/game_manager.h"
#include "app/popup_tables.h"
#include "base/game_setting.h"
#include "base/sound_manager.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/app/stage.h"
#include "lobby/loading_scene.h"
#include "model/app_event.h"
#include "model/one_signal_push_manager.h"
#include "net/game_socket.h"
#include "session/login_protocol.h"
#include "store/ads_manager.h"
#include "ui/scene_resource.h"

namespace {

constexpr engine::Size kWide{1334, 750}, kTall{1106, 830};
constexpr int64_t kSocketOutlives = 90'000;  // milliseconds in the background

void takeAppLink() {
  if (const std::string query = SystemUtil::getInstance()->getAppLinkQueryString(); !query.empty()) {
    LoginProtocol::getInstance()->setAppLinkQueryString(query);
  }
}

}  // namespace

bool QuilloraApp::prefersTall(engine::Size frame) {
  const float shape = frame.w / frame.h;
  return shape != 1.5f && std::abs(shape - 1.7786666f) > std::abs(shape - 1.3325301f);
}

QuilloraApp::~QuilloraApp() {
  GameManager::destroyInstance();
}

bool QuilloraApp::takeDesign() {
  const bool tall = prefersTall(engine::stage().frame());
  engine::stage().setDesign(tall ? kTall : kWide);
  return tall;
}

bool QuilloraApp::launch() {
  const bool tall = takeDesign();
  GameSetting::getInstance()->setScreenHd(tall);
  if (!GameManager::getInstance()) return false;
  registerAllPopups();
  AppEvent::getInstance()->startSession(false);
  if (!engine::stage().run(LoadingScene::createScene(false))) return false;
  OneSignalPushManager::getInstance()->init();
  takeAppLink();
  return true;
}

void QuilloraApp::background() {
  SoundManager::getInstance()->pauseSound();
  left_ = getTimeMillSec();
}

void QuilloraApp::foreground() {
  takeAppLink();
  if (!AdsManager::isAdsPlaying()) SoundManager::getInstance()->resumeSound();
  if (left_ < 1) return;
  const bool long_ = getTimeMillSec() - left_ >= kSocketOutlives;
  left_ = 0;
  if (long_ && !SceneResource::getInstance()->isLoadingScene()) GameSocket::getInstance()->disconnect(true);
}
