#pragma once

// A screen with one of everything the engine shows: widgets in all their states, text, progress, views, particles,
// clipping, a popup. Its scene file lies in tests/engine/gallery.
#include "engine/nodes/node.h"

namespace engine {

// Null when the scene file cannot be found; the folder tests/engine must be a search path.
Node* makeGallery();

}  // namespace engine
