// A board of any size: its corners keep theirs, the rest is stretched.
#include <algorithm>
#include <cmath>

#include "engine/gfx/draw.h"

namespace engine {

NineSlice* NineSlice::create(std::string_view picture, float cap, Size size) {
  return make<NineSlice>(picture, cap, size);
}

bool NineSlice::init(std::string_view picture, float cap, Size size) {
  frame_ = pictureFrame(picture);
  if (!frame_ || !Node::init()) return false;
  cap_ = cap;
  setAnchor({0.5f, 0.5f});
  setSize(size);
  return true;
}

void NineSlice::draw(Renderer& r, const Affine& world, float alpha) {
  const Rect part = frame_->pixels();
  const Size s = size();
  Color ink = color();
  // Without the limit an alpha above 1 would wrap round in eight bits and turn nearly transparent.
  ink.a = static_cast<uint8_t>(std::lround(std::min(alpha, 1.0f) * 255));
  // The cap as cut from the picture, then as drawn. Neither exceeds half a side, so opposite
  // corners can meet but not overlap: cap 20, a picture of 30 x 60 and a board of 100 x 24 give 15
  // and 12.
  const float from = std::min({cap_, part.w / 2, part.h / 2}), to = std::min({from, s.w / 2, s.h / 2});
  const float u[] = {0, from, part.w - from, part.w}, v[] = {0, from, part.h - from, part.h};
  // Picture rows run downward but local y runs upward, so y starts at the top edge.
  const float x[] = {0, to, s.w - to, s.w}, y[] = {s.h, s.h - to, to, 0};
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const Rect pixels{part.x + u[column], part.y + v[row], u[column + 1] - u[column], v[row + 1] - v[row]};
      const Rect box{x[column], y[row + 1], x[column + 1] - x[column], y[row] - y[row + 1]};
      // Caps that meet leave a middle strip of no width, which is skipped.
      if (pixels.w > 0 && pixels.h > 0 && box.w > 0 && box.h > 0) {
        r.quad(*frame_->texture(), pixels, box, world, ink);
      }
    }
  }
}

}  // namespace engine
