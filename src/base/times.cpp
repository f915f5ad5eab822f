#include "base/times.h"

#include "engine/app/app.h"
#include "engine/core/log.h"

namespace {

constexpr const char* kCompact = "%Y%m%d%H%M%S";
constexpr const char* kMonths[] = {"January", "February", "March",     "April",   "May",      "June",
                                   "July",    "August",   "September", "October", "November", "December"};

}  // namespace

long long getTimeMillSec() {
  return engine::nowMs();
}
long long getTimeSec() {
  return getTimeMillSec() / 1000;
}

std::string getTimeString(long long s) {
  return engine::strf("%02lld:%02lld:%02lld", s / 3600, s / 60 % 60, s % 60);
}
std::string getTimeStringMS(long long s) {
  return engine::strf("%02lld:%02lld", s / 60 % 60, s % 60);
}
std::string getTimeStringHour(long long s) {
  return engine::strf("%lldH", s / 3600);
}

std::string getTimeStringHM(long long s) {
  const long long hours = s / 3600, minutes = s / 60 % 60;
  if (minutes == 0) return engine::strf("%lldH", hours);
  if (hours == 0) return engine::strf("%lldM", minutes);
  return engine::strf("%lldH:%lldM", hours, minutes);
}

long long getCurrentTimeyyyyMMddHHmmss() {
  const time_t now = getTimeSec();
  tm local{};
  localtime_r(&now, &local);
  char text[32];
  getTimeFormat(&local, nullptr, text, sizeof text);
  return std::atoll(text);
}

void getTimeFormat(const tm* time, const char* format, char* buffer, int size) {
  if (!time || !buffer || size <= 0) return;
  if (std::strftime(buffer, static_cast<size_t>(size), format ? format : kCompact, time) == 0) *buffer = '\0';
}

long long convertISOTime(const std::string& text) {
  tm time{};
  return strptime(text.c_str(), "%Y-%m-%dT%H:%M:%S", &time) ? std::mktime(&time) : 0;
}

std::string convertTimeyyyyMMdd(long long date) {
  const std::string text = std::to_string(date);
  tm time{};
  const char* end = text.size() == 8 ? strptime(text.c_str(), "%Y%m%d", &time) : nullptr;
  return end && *end == '\0' ? engine::strf("%s %d", kMonths[time.tm_mon], time.tm_mday) : "";
}
