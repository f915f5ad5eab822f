#pragma once

// Pixels to files: PNG pictures and sheets of named frames.
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "assetc/canvas.h"

namespace art {

std::string png(const Canvas& c);

std::unique_ptr<Canvas> readPng(const std::string& bytes);  // null: no picture
// Large PNG files become WebP files of a fraction of their size. The game finds them under their old names.
void shrinkPictures(std::map<std::string, std::string>& files);

using Frame = std::pair<std::string, std::unique_ptr<Canvas>>;
struct Sheet {
  std::string plist, picture;  // {"frames": {name: [x, y, w, h]}} and its PNG
};
Sheet pack(std::vector<Frame> frames, int width = 2048);

}  // namespace art
