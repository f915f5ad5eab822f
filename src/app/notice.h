#pragma once

// The game's window with one sentence and OK, for when no game can begin.
#include <string>

#include "engine/app/app.h"

int showNotice(const engine::AppConfig& config, const std::string& text);  // returns the program's result
