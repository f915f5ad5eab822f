#pragma once

// The game's font files: found by name, measured once, drawn as masks in any size.
#include <SDL_ttf.h>

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/pixels.h"

namespace engine {

// Lengths in em.
constexpr float kLineHeight = 1.2f;  // of the only line
constexpr float kLineStep = 1.435f;  // from one line to the next

struct GlyphMask {
  Pixels pixels;  // white; the alpha counts. Null: nothing to draw
  int left = 0;   // where the pen starts
  int base = 0;   // row of the baseline
};

struct CloseFont {
  void operator()(TTF_Font* f) const;
};
using FontPtr = std::unique_ptr<TTF_Font, CloseFont>;

class Face {
 public:
  explicit Face(std::string path);
  bool usable() const { return ruler_ != nullptr; }
  float capital() const { return capital_; }  // height of capitals
  float under() const { return under_; }      // outlined glyphs stand on a second outline, so much lower
  float width(std::string_view utf8) const;
  float advance(std::string_view glyph) const;            // digits are equally wide, so that counters do not shake
  bool shows(std::string_view utf8) const;                // whether it has a picture of any of these glyphs
  size_t fitting(std::string_view utf8, float em) const;  // bytes of the glyphs that lie within that width
  GlyphMask draw(std::string_view utf8, float px, int outline) const;

 private:
  std::string path_;
  FontPtr ruler_;  // kept open at one large size, for measuring
  mutable std::map<std::string, float, std::less<>> advances_;
  float capital_ = 0.66f, under_ = 0;
};

enum class Usual { Label, Message };
const Face& face(std::string_view font, Usual usual);

// Ink that changes from top to bottom.
struct Ramp {
  std::vector<Color> stops{{}};
  float top = 0, height = 1;  // rows
  Color at(int row) const;
};
void stamp(SDL_Surface* onto, const GlyphMask& mask, int penX, int baseY, const Ramp& ink);

}  // namespace engine
