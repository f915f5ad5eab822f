#pragma once

// Texts from outside in a box of the scene file: the wrapped lines get a smaller font until all of them fit.
#include <string>

#include "engine/widgets/widgets.h"

// The label wraps at the width that its scene file gives; `height` is the room for all lines. Not below 10 points.
void fitText(engine::Text* label, const std::string& text, float height = 156, float px = 25);
