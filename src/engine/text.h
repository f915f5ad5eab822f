#pragma once

// Letters drawn into textures: one place for fonts, outlines and bitmap styles. Labels stand on it.
#include <string>
#include <string_view>

#include "engine/picture.h"

namespace engine {

struct TextStyle {
  std::string font{};  // a file under "font/", or one of the game's names; missing: the usual one
  float px = 28;
  Color ink{};
  Color outlineColor{};
  int outline = 0;         // width; 0: none
  Size area{};             // wraps at w when above 0
  int align = 0;           // -1 left, 0 centre, 1 right
};
// The whole text as one texture, cached while somebody uses it; `box` is the size of the letters' lines in points.
RefPtr<Texture> drawText(std::string_view text, const TextStyle& style, Size& box);

}  // namespace engine
