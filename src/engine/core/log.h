#pragma once

// Formatted text, and the log. Any thread.
// Terminal and file show each line behind its time of day; those who watch hear it without.
#include <cstdarg>
#include <functional>
#include <string>

namespace engine {

[[gnu::format(printf, 1, 2)]] std::string strf(const char* format, ...);
// For functions that take such arguments themselves.
[[gnu::format(printf, 1, 0)]] std::string vstrf(const char* format, va_list arguments);

[[gnu::format(printf, 1, 2)]] void logf(const char* format, ...);   // something is wrong: fails a play script
[[gnu::format(printf, 1, 2)]] void notef(const char* format, ...);  // merely worth knowing
// From now on the log is this file, begun anew, and only errors also reach the terminal. "": the terminal alone.
void logToFile(const std::string& path);
void watchErrors(std::function<void(const std::string& line)> f);  // hears `logf` on its thread; null: nobody
// Tests listen to the log; null ends it.
void watchLog(void (*f)(void* who, const std::string& line), void* who);

}  // namespace engine
