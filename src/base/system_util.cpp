#include "base/system_util.h"

#include "base/game_setting.h"
#include "base/numbers.h"
#include "base/strings.h"
#include "engine/core/log.h"
#include "engine/io/files.h"
#include "platform/platform.h"

namespace {

constexpr char kVersion[] = "2.0.6";
constexpr int kBuild = 3, kPatch = 1;

platform::Device& device() {
  return *platform::services().device;
}
const char* orEmpty(const char* text) {
  return text ? text : "";
}

}  // namespace

SystemUtil::SystemUtil() : uid_(getDeviceID()), osDesc_(getSystemInfo()), osVersion_(getSystemVer()) {}

std::string SystemUtil::getAppVersion() const {
  return kVersion;
}
std::string SystemUtil::getAppFullVersion() const {
  return engine::strf("%s.%d%02d", kVersion, kBuild, kPatch);
}

long long SystemUtil::getAppVersionLongLong() const {
  std::string digits = getAppFullVersion();
  replaceStr(digits, ".", "");
  return convertLongLong(digits);
}

std::string SystemUtil::getDeviceID() const {
  return device().id();
}
std::string SystemUtil::getSystemInfo() const {
  return device().osText();
}
float SystemUtil::getSystemVer() const {
  return device().osVersion();
}
std::string SystemUtil::getAdvertisingId() const {
  return device().advertisingId();
}
std::string SystemUtil::getCurrentCountry() const {
  return device().country();
}
std::string SystemUtil::getSystemInfoJson() const {
  return device().infoJson();
}
std::string SystemUtil::getAppLinkQueryString() const {
  return device().appLink();
}
std::string SystemUtil::getAccountList(const char* type) const {
  return device().accounts(orEmpty(type));
}
std::string SystemUtil::getAllAccountList() const {
  return device().accounts("");
}
bool SystemUtil::isNetworkAvailable() const {
  return device().network() != 0;
}
bool SystemUtil::isNetworkWifi() const {
  return device().network() == 1;
}

int SystemUtil::getNetworkType() const {
  const int kind = device().network();
  return kind == 1 || kind == 3 || kind == 4 ? kind : 0;
}

long long SystemUtil::getFreeSpace() const {
  return device().freeSpace();
}

long long SystemUtil::getFileModifyTime(const std::string& path) const {
  const std::string found = engine::files().find(path);
  return found.empty() ? -1 : engine::files().modified(found);
}

void SystemUtil::SendSMS(const char* to, const char* text) const {
  device().sms(orEmpty(to), orEmpty(text));
}

void SystemUtil::SendMail(const char* to, const char* subject, const char* body) const {
  device().mail(orEmpty(to), orEmpty(subject), orEmpty(body));
}

bool SystemUtil::registerLocalPush(const char* title, const char* message, int seconds) const {
  if (!title || !message || seconds <= 0 || !GameSetting::getInstance()->isEnabledPush()) return false;
  device().notifyIn(seconds, title, message);
  return true;
}

void SystemUtil::cancelLoaclPush() const {
  device().cancelNotifications();
}
