#include "session/web_facts.h"

#include <algorithm>
#include <ctime>

#include "base/game_setting.h"
#include "base/system_util.h"
#include "base/times.h"
#include "engine/app/stage.h"
#include "model/game_user.h"
#include "model/one_signal_push_manager.h"

namespace {

constexpr char kEngine[] = "quillora-2d 1.0";

const SystemUtil& device() {
  return *SystemUtil::getInstance();
}

WebFact unlessEmpty(const std::string& text) {
  return text.empty() ? WebFact() : WebFact(text);
}

const struct {
  std::string_view name;
  WebFact (*get)();
} kFacts[] = {
    // the player
    {"userid", [] { return WebFact(player().getUserId()); }},
    {"first_name", [] { return WebFact(player().getFirstName()); }},
    {"f_name", [] { return WebFact(player().getFirstName()); }},
    {"last_name", [] { return WebFact(player().getLastName()); }},
    {"l_name", [] { return WebFact(player().getLastName()); }},
    {"name", [] { return WebFact(player().getNickName()); }},
    {"locale", [] { return WebFact(player().getLocale()); }},
    {"gender", [] { return WebFact(player().getSex()); }},
    {"buddies", [] { return WebFact(player().getBuddyCount()); }},
    {"buddy", [] { return WebFact(player().getBuddyCount()); }},
    {"playas", [] { return WebFact(player().isFacebookUser() ? "facebook" : "guest"); }},
    {"level", [] { return WebFact(player().getLevel()); }},
    {"vip_class", [] { return player().getVIP() ? WebFact(player().getVIP()->getClass()) : WebFact(); }},
    {"storeid", [] { return WebFact(player().getStoreId()); }},
    {"utm_medium", [] { return WebFact(player().getUtmMedium().empty() ? "direct" : player().getUtmMedium()); }},
    // where he is
    {"place", [] { return WebFact(player().getPlace()); }},
    {"roomid", [] { return WebFact(player().getRoomId()); }},
    {"slotid", [] { return WebFact(player().getRoomId()); }},
    // the device
    {"device_type", [] { return WebFact(device().getDeviceType()); }},
    {"device_id", [] { return WebFact(device().getUid()); }},
    {"device_info", [] { return WebFact(device().getOsDesc()); }},
    {"utm_content", [] { return WebFact(device().getOsDesc()); }},
    {"utm_source", [] { return WebFact("android_organic"); }},
    {"app_version", [] { return unlessEmpty(device().getAppVersion()); }},
    {"push_id", [] { return WebFact(OneSignalPushManager::getInstance()->getPushToken()); }},
    {"push_onoff", [] { return WebFact(GameSetting::getInstance()->isEnabledPush() ? 1 : 0); }},
    {"config_ver", [] { return WebFact(GameSetting::getInstance()->getConfigVersion()); }},
    {"screen_width", [] { return WebFact(static_cast<int>(engine::stage().frame().w)); }},
    {"screen_height", [] { return WebFact(static_cast<int>(engine::stage().frame().h)); }},
    {"platform", [] { return WebFact(kEngine); }},
    // the time
    {"ts", [] { return WebFact(std::to_string(getTimeSec())); }},
    {"localtime", [] { return WebFact(localTimeText("%Y-%m-%d %X")); }},
};

}  // namespace

jsonw::Value WebFact::json(jsonw::Allocator& a) const {
  switch (kind_) {
    case Text:
      return jsonw::Value(text_, a);
    case Number:
      return jsonw::Value(static_cast<int64_t>(number_));
    case Natural:
      return jsonw::Value(number_);
    case Json:
      return jsonw::Value(*json_, a);
    default:
      return {};
  }
}

bool isWebFact(std::string_view name) {
  return std::ranges::any_of(kFacts, [name](const auto& fact) { return fact.name == name; });
}

WebFact webFact(std::string_view name) {
  for (const auto& fact : kFacts) {
    if (fact.name == name) return fact.get();
  }
  return {};
}

std::string localTimeText(const char* format) {
  const auto now = static_cast<time_t>(getTimeSec());
  tm local{};
  localtime_r(&now, &local);
  char text[80];
  getTimeFormat(&local, format, text, sizeof text);
  return text;
}
