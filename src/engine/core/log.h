#pragma once

// `logf` (see io/files.h) tells of something wrong, and fails a play script. What is merely worth knowing is a note.
// Terminal and file show each line behind its time of day; those who watch hear it without.
#include <functional>
#include <string>

namespace engine {

[[gnu::format(printf, 1, 2)]] void notef(const char* format, ...);  // any thread
// From now on the log is this file, begun anew, and only errors also reach the terminal. "": the terminal alone.
void logToFile(const std::string& path);
void watchErrors(std::function<void(const std::string& line)> f);  // hears `logf` on its thread; null: nobody

}  // namespace engine
