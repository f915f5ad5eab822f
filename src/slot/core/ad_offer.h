#pragma once

// What popups share that offer a rewarded ad of their own.
#include <functional>
#include <string>

#include "engine/event.h"

// An ad has ended ("ADS::EVENT::POPUP::RESULT"). Ignores those of other zones. An error gets its message; else `paid`
// runs, the reward shows, and `seen` follows when the player has closed it.
void showAdResult(engine::Event& event, const std::string& zone, const std::function<void()>& paid,
                  std::function<void()> seen);
