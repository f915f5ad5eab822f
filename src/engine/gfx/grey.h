#pragma once

// Pictures without their colours, for buttons that have no picture of their own to show when they are off.
#include "engine/gfx/picture.h"

namespace engine {

// Shared by all who ask for the same frame. Null when its file cannot be read any more.
RefPtr<SpriteFrame> greyed(const SpriteFrame& f);

}  // namespace engine
