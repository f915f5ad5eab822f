// Formatted text and the log: one line per call on the error stream or in a file, from any thread.
#include "engine/core/log.h"

#include <cstdio>
#include <ctime>
#include <mutex>

namespace engine {
namespace {

struct Watcher {
  std::recursive_mutex lock;  // a listener may log itself
  void (*f)(void*, const std::string&) = nullptr;
  void* who = nullptr;
  std::function<void(const std::string&)> errors;
  std::FILE* file = nullptr;
};

Watcher& watcher() {
  static auto* w = new Watcher;  // never destroyed: the last lines come from threads that end with the program
  return *w;
}

// "18:04:05.123", so that the logs of several programs can be laid side by side.
std::string timeOfDay() {
  timespec now{};
  std::timespec_get(&now, TIME_UTC);
  std::tm local{};
  localtime_r(&now.tv_sec, &local);
  return strf("%02d:%02d:%02d.%03ld", local.tm_hour, local.tm_min, local.tm_sec, now.tv_nsec / 1'000'000);
}

void write(const std::string& line, bool error) {
  Watcher& w = watcher();
  std::lock_guard hold(w.lock);
  const std::string stamped = timeOfDay() + " " + line + "\n";
  if (error || !w.file) std::fputs(stamped.c_str(), stderr);
  if (w.file) {
    std::fputs(stamped.c_str(), w.file);
    std::fflush(w.file);
  }
  if (w.f) w.f(w.who, line);
  if (error && w.errors) w.errors(line);
}

}  // namespace

std::string vstrf(const char* form, va_list arguments) {
  va_list again;
  va_copy(again, arguments);
  const int length = std::vsnprintf(nullptr, 0, form, arguments);
  std::string text(length > 0 ? length : 0, '\0');
  if (length > 0) std::vsnprintf(text.data(), text.size() + 1, form, again);
  va_end(again);
  return text;
}

std::string strf(const char* form, ...) {
  va_list arguments;
  va_start(arguments, form);
  std::string text = vstrf(form, arguments);
  va_end(arguments);
  return text;
}

void logf(const char* form, ...) {
  va_list arguments;
  va_start(arguments, form);
  write(vstrf(form, arguments), true);
  va_end(arguments);
}

void notef(const char* form, ...) {
  va_list arguments;
  va_start(arguments, form);
  write(vstrf(form, arguments), false);
  va_end(arguments);
}

void logToFile(const std::string& path) {
  Watcher& w = watcher();
  std::lock_guard hold(w.lock);
  if (w.file) std::fclose(w.file);
  w.file = path.empty() ? nullptr : std::fopen(path.c_str(), "we");
}

void watchErrors(std::function<void(const std::string&)> f) {
  std::lock_guard hold(watcher().lock);
  watcher().errors = std::move(f);
}

void watchLog(void (*f)(void* who, const std::string& line), void* who) {
  Watcher& w = watcher();
  std::lock_guard hold(w.lock);
  w.f = f;
  w.who = who;
}

}  // namespace engine
