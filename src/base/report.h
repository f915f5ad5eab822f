#pragma once

// Diagnostic lines that the game's server is told as well. The lower layers write them here; whoever posts them signs
// in with setReporter. Any thread.
#include <string>

struct Severity {
  enum : int { Notice = 0, Warning = 1, Error = 2 };
};

struct Reporter {
  void (*line)(int code, const std::string& text) = nullptr;
  void (*runtime)(int severity, const std::string& text) = nullptr;
};
void setReporter(Reporter r);

[[gnu::format(printf, 2, 3)]] void report(int code, const char* format, ...);
[[gnu::format(printf, 2, 3)]] void reportRuntime(int severity, const char* format, ...);
