#pragma once

// Glyphs drawn into textures: one place for fonts, outlines and bitmap styles. Labels stand on it.
#include <string>
#include <string_view>

#include "engine/gfx/picture.h"

namespace engine {

struct TextStyle {
  // A file under "font/", or a part of its name. Not given: the heavy one of labels, or the lighter one of messages for
  // texts that wrap; the latter also stands in for fonts that are missing.
  std::string font{};
  float px = 28;
  Color ink{};
  Color outlineColor{};
  int outline = 0;  // width of the pen that goes round the glyphs, half of it outside them; 0: none
  Size area{};      // wraps at w when above 0
  int align = 0;    // -1 left, 0 centre, 1 right
};
// Size of the glyphs' lines in points.
Size textSize(std::string_view text, const TextStyle& style);
// Whether there is anything to see of a text in the messages' font, which lacks many scripts.
bool canBeSeen(std::string_view text);
// The density that a text can be drawn with, for no texture is longer than 4096 pixels.
float textDensity(Size box, const TextStyle& style, float wanted);
// The whole text as one texture, cached while somebody uses it; `box` is the size of the glyphs' lines in points.
// A point takes `density` pixels. Outlines make the texture larger than the box; their centres are the same.
RefPtr<Texture> drawText(std::string_view text, const TextStyle& style, Size& box, float density = 1);

// Glyphs are drawn anew for their size on screen when that rests; while it changes, those at hand are stretched.
struct Sharpness {
  float drawn = 0, seen = 0;
  float next(float wanted, float usual);  // pixels per point now, and of a label that is not scaled
};

}  // namespace engine
