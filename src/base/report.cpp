#include "base/report.h"

#include <cstdarg>
#include <mutex>

#include "engine/core/log.h"

namespace {

std::mutex lock;
Reporter reporter;

Reporter who() {
  const std::lock_guard hold(lock);
  return reporter;
}

}  // namespace

void setReporter(Reporter r) {
  const std::lock_guard hold(lock);
  reporter = r;
}

void report(int code, const char* text, ...) {
  va_list values;
  va_start(values, text);
  const std::string line = engine::vstrf(text, values);
  va_end(values);
  engine::logf("%s", line.c_str());
  if (const auto tell = who().line) tell(code, line);
}

void reportRuntime(int severity, const char* text, ...) {
  va_list values;
  va_start(values, text);
  const std::string line = engine::vstrf(text, values);
  va_end(values);
  engine::logf("%s", line.c_str());
  if (const auto tell = who().runtime) tell(severity, line);
}
