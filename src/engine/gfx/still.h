#pragma once

// What is painted between two frames, read back as a picture.
#include <functional>

#include "engine/gfx/picture.h"

namespace engine {

// One point is one pixel, the lower left corner the origin. Null: the device cannot.
RefPtr<Texture> takeStill(Renderer& r, Size size, const std::function<void()>& paint);

}  // namespace engine
