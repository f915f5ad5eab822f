#pragma once

// A word on something that has worked, as "Sent!": it stands over the current scene, in the lobby clear of other texts,
// and is gone after a moment. Touches pass through.
#include <string>

void showBriefly(const std::string& text);
