#include "model/one_signal_push_manager.h"

#include "base/game_setting.h"
#include "base/json.h"
#include "base/system_util.h"
#include "engine/core/event.h"
#include "net/web_answer.h"
#include "platform/platform.h"

namespace {

platform::Push& service() {
  return *platform::services().push;
}

void openLink(const jsonw::Value* data) {
  if (!data || !data->IsObject()) return;
  std::string query;
  for (const auto& member : data->GetObject()) {
    if (!member.value.IsString() || member.value.GetStringLength() == 0 || member.name.GetStringLength() == 0) continue;
    if (!query.empty()) query += "&";
    query += std::string(member.name.GetString()) + "=" + member.value.GetString();
  }
  if (!query.empty()) engine::raise(OneSignalPushManager::kAppLink, query);
}

}  // namespace

bool OneSignalPushManager::init() {
  const std::weak_ptr<bool> alive = alive_;
  const auto whileAlive = [this, alive](auto call) {
    return [this, alive, call](auto&&... values) {
      if (!alive.expired()) (this->*call)(values...);
    };
  };
  if (!service().start({.ids = whileAlive(&OneSignalPushManager::onIdsAvailable),
                        .received = whileAlive(&OneSignalPushManager::onNotification),
                        .opened = whileAlive(&OneSignalPushManager::onNotificationOpened)})) {
    return false;
  }
  service().askIds();
  return true;
}

void OneSignalPushManager::registerPushNotification(bool on) {
  requested_ = true;
  service().subscribe(on);
  GameSetting::getInstance()->setEnablePush(on);
  if (!on) SystemUtil::getInstance()->cancelLoaclPush();
  service().askIds();
}

void OneSignalPushManager::onIdsAvailable(const std::string& userId, const std::string& pushToken) {
  GameSetting& setting = *GameSetting::getInstance();
  const bool isNew = setting.getPushDeviceToken() != pushToken;
  initialized_ = true;
  userId_ = userId;
  pushToken_ = pushToken;
  setting.setPushDeviceToken(pushToken);
  if (!userId.empty()) setting.setOneSignalUserId(userId);
  if (isNew || requested_) engine::raise(kUpdateDeviceInfo);
  if (!setting.isOneSignalPush()) {
    service().subscribe(setting.isEnabledPush());
    setting.setOneSignalPush(true);
  }
  requested_ = false;
}

void OneSignalPushManager::onNotification(const std::string& additionalData) {
  jsonw::Document doc;
  net::readWebJson(additionalData, doc);
  openLink(&doc);
}

void OneSignalPushManager::onNotificationOpened(const std::string& json) {
  jsonw::Document doc;
  net::readWebJson(json, doc);
  openLink(jsonw::getObject(jsonw::getObject(jsonw::getObject(doc, "notification"), "payload"), "additionalData"));
}
