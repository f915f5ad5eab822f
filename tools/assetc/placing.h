#pragma once

// Where the pieces of a recipe stand: once, mirrored, in rows and rings, along a path or strewn.
#include "assetc/kinds.h"

namespace art {

inline constexpr const char* kPlacingKeys[] = {"at",   "rot",  "scale", "alpha", "flip",    "mirror", "row",
                                               "rows", "ring", "along", "strew", "upright", "each"};

using Drawing = std::function<void(Canvas&)>;
Drawing placedPieces(Recipe& r, const char* key);  // the list under that key; draws nothing when there is none

}  // namespace art
