#pragma once

// Pixels to files: PNG pictures and sheets of named frames.
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "assetc/canvas.h"

namespace art {

std::string png(const Canvas& c);

using Frame = std::pair<std::string, std::unique_ptr<Canvas>>;
struct Sheet {
  std::string plist, picture;  // {"frames": {name: [x, y, w, h]}} and its PNG
};
Sheet pack(std::vector<Frame> frames, int width = 2048);

}  // namespace art
