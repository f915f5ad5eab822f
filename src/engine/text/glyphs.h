#pragma once

// Letters of one style and size, each drawn once into a shared picture, for numbers that change every frame.
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/picture.h"
#include "engine/text/fonts.h"

namespace engine {

struct LetterStyle {
  const Face* face = nullptr;
  float px = 36;
  std::vector<Color> colors{{255, 255, 255}, {255, 240, 166}, {255, 200, 51}};  // top to bottom
  float outline = 4;  // width of the pen round the letters at `px`, half of it outside them
  Color outlineColor{154, 71, 0};
};
// From a style file, a dictionary {"font", "px", "color" (or several), "outline", "outlineColor"}; a missing file or
// key leaves the usual gold numbers.
const LetterStyle& letterStyle(std::string_view file);

class Letters {
 public:
  struct Picture {
    RefPtr<Texture> page;  // null: nothing to see
    Rect part;
    Vec2 corner;  // the upper left one, from the pen on the baseline; pixels, y downward
  };
  struct Letter {
    Picture rim, face;
  };
  static std::shared_ptr<Letters> of(std::string_view style, float px);  // shared by all labels of that size
  Letters(const LetterStyle& style, float px) : style_(style), px_(px) {}
  float px() const { return px_; }
  const Letter& get(std::string_view letter);

 private:
  Picture keep(const LetterMask& m, const Ramp& ink);
  const LetterStyle& style_;
  float px_;
  std::map<std::string, Letter, std::less<>> all_;
  RefPtr<Texture> page_;
  int x_ = 0, y_ = 0, row_ = 0;  // where the next letter goes; height of its row
};

// The letters of a UTF-8 text, one by one.
template <class F>
void eachLetter(std::string_view text, F&& f) {
  for (size_t at = 0; at < text.size();) {
    size_t end = at + 1;
    while (end < text.size() && (text[end] & 0xC0) == 0x80) ++end;
    f(text.substr(at, end - at));
    at = end;
  }
}

}  // namespace engine
