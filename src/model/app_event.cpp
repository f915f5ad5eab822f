#include "model/app_event.h"

#include "base/game_setting.h"
#include "base/json.h"
#include "base/system_util.h"
#include "model/analytics_events.h"
#include "model/game_user.h"

AppEvent::AppEvent() {
  listeners_.on(kConversionEvent, [this](engine::Event& event) { onConversionMsgCallback(event); });
}

// One service stands behind both names here: told once, it counts once.
void AppEvent::logEvent(const std::string& name, float value, const platform::Texts& more) {
  FBEvent::logEvent(name, value, more);
}
void AppEvent::logScreen(const std::string& name) {
  FirebaseEvent::setCurrentScreen(name);
}

void AppEvent::onConversionDataReceived(const std::string& text) {
  if (conversion_.empty()) conversion_ = text;
  if (GameUser::getInstance()->isValid() && hasConversionMsg()) sendConversionMsg();
}

bool AppEvent::sendConversionMsg() {
  Conversion out{.message = conversion_,
                 .installId = platform::services().analytics->installId(),
                 .advertisingId = SystemUtil::getInstance()->getAdvertisingId()};
  engine::raise(kSendConversion, out);
  return sent_ = out.sent;
}

// Anything but "ok": the next login tries again.
void AppEvent::onConversionMsgCallback(engine::Event& event) {
  const jsonw::Document* answer = event.data<jsonw::Document>();
  sent_ = answer && jsonw::GetString(*answer, "code") == "ok";
  if (sent_) GameSetting::getInstance()->setInstallLaunch();
}
