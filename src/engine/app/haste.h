#pragma once

// While an exchange with a server is open, headless frames go at the speed of real ones. Whoever has told the server
// to be late by a fraction of the time can have that wait played faster.
#include <cstdint>

namespace engine {

constexpr int kHaste = 20;           // times as fast
void hastenWaiting(double seconds);  // of game time, spent waiting from now on
int64_t hastenedMs();                // real time saved so far, for time-outs on the steady clock; any thread

}  // namespace engine
