#pragma once

// A word on something that has worked, as "Sent!": it stands over all of the current scene and is gone after a moment.
// Touches pass through.
#include <string>

void showBriefly(const std::string& text);
