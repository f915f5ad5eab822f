#pragma once

// Glyphs of one style and size, each drawn once into a shared picture, for numbers that change every frame.
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/picture.h"
#include "engine/text/fonts.h"

namespace engine {

struct GlyphStyle {
  const Face* face = nullptr;
  float px = 36;
  std::vector<Color> colors{{255, 255, 255}, {255, 240, 166}, {255, 200, 51}};  // top to bottom
  float outline = 4;  // width of the pen round the glyphs at `px`, half of it outside them
  Color outlineColor{154, 71, 0};
  std::map<std::string, RefPtr<SpriteFrame>, std::less<>> signs;  // pictures in place of letters, an em high
  static constexpr float kSignGap = 0.1f;                         // em that stay free behind such a picture

  SpriteFrame* sign(std::string_view glyph) const;
  float advance(std::string_view glyph) const;  // in em
};
// From a style file, a dictionary {"font", "px", "color" (or several), "outline", "outlineColor", "signs"}; a missing
// file or key leaves the usual gold numbers.
const GlyphStyle& glyphStyle(std::string_view file);

class GlyphAtlas {
 public:
  struct Picture {
    RefPtr<Texture> page;  // null: nothing to see
    Rect part;
    Vec2 corner;  // the upper left one, from the pen on the baseline; pixels, y downward
  };
  struct Glyph {
    Picture rim, face;
  };
  static std::shared_ptr<GlyphAtlas> of(std::string_view style, float px);  // shared by all labels of that size
  GlyphAtlas(const GlyphStyle& style, float px) : style_(style), px_(px) {}
  float px() const { return px_; }
  const Glyph& get(std::string_view glyph);

 private:
  Picture keep(const GlyphMask& m, const Ramp& ink);
  const GlyphStyle& style_;
  float px_;
  std::map<std::string, Glyph, std::less<>> all_;
  RefPtr<Texture> page_;
  int x_ = 0, y_ = 0, row_ = 0;  // where the next glyph goes; height of its row
};

// The glyphs of a UTF-8 text, one by one.
template <class F>
void eachGlyph(std::string_view text, F&& f) {
  for (size_t at = 0; at < text.size();) {
    size_t end = at + 1;
    while (end < text.size() && (text[end] & 0xC0) == 0x80) ++end;
    f(text.substr(at, end - at));
    at = end;
  }
}

}  // namespace engine
