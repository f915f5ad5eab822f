#include "base/report.h"

#include <cstdarg>
#include <cstdio>
#include <mutex>

#include "engine/core/log.h"

namespace {

std::mutex lock;
Reporter reporter;

Reporter who() {
  const std::lock_guard hold(lock);
  return reporter;
}

std::string format(const char* format, va_list values) {
  va_list again;
  va_copy(again, values);
  const int size = std::vsnprintf(nullptr, 0, format, again);
  va_end(again);
  std::string text(size > 0 ? static_cast<size_t>(size) : 0, '\0');
  std::vsnprintf(text.data(), text.size() + 1, format, values);
  return text;
}

}  // namespace

void setReporter(Reporter r) {
  const std::lock_guard hold(lock);
  reporter = r;
}

void report(int code, const char* text, ...) {
  va_list values;
  va_start(values, text);
  const std::string line = format(text, values);
  va_end(values);
  engine::logf("%s", line.c_str());
  if (const auto tell = who().line) tell(code, line);
}

void reportRuntime(int severity, const char* text, ...) {
  va_list values;
  va_start(values, text);
  const std::string line = format(text, values);
  va_end(values);
  engine::logf("%s", line.c_str());
  if (const auto tell = who().runtime) tell(severity, line);
}
