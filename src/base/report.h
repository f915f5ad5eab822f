#pragma once

// Diagnostic lines that the game's server is told as well. The lower layers write them here; whoever posts them signs
// in with setReporter. Any thread.
#include <string>

struct Reporter {
  void (*line)(int code, const std::string& text) = nullptr;
  void (*runtime)(int severity, const std::string& text) = nullptr;  // 1 warning, 2 error, else a notice
};
void setReporter(Reporter r);

[[gnu::format(printf, 2, 3)]] void report(int code, const char* format, ...);
[[gnu::format(printf, 2, 3)]] void reportRuntime(int severity, const char* format, ...);
