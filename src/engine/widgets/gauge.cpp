// Progress: a sector of the picture that opens clockwise from the top, or a strip of it.
#include <algorithm>
#include <cmath>

#include "engine/widgets/widgets.h"

namespace engine {

Gauge* Gauge::radial(std::string_view picture) {
  // The middle and rate given here have no effect: a sector ignores them, and at 100 percent they
  // drop out of the sums in draw.
  return make<Gauge>(picture, true, Vec2{0.5f, 0.5f}, Vec2{1, 1});
}

Gauge* Gauge::bar(std::string_view picture, Vec2 middle, Vec2 rate) {
  return make<Gauge>(picture, false, middle, rate);
}

bool Gauge::init(std::string_view picture, bool radial, Vec2 middle, Vec2 rate) {
  frame_ = pictureFrame(picture);
  if (!frame_ || !Node::init()) return false;
  radial_ = radial;
  middle_ = middle;
  rate_ = rate;
  setAnchor({0.5f, 0.5f});
  setSize(frame_->size());
  return true;
}

void Gauge::setPercent(float p) {
  // NaN is caught first because clamp would let it through.
  percent_ = std::isnan(p) ? 0 : std::clamp(p, 0.0f, 100.0f);
}

void Gauge::draw(Renderer& r, const Affine& world, float alpha) {
  const float part = percent_ / 100;
  const Size s = size();
  const Rect all = frame_->pixels();
  const Texture& t = *frame_->texture();
  Color ink = color();
  if (part <= 0) return;
  // A full radial gauge is drawn here too. With part at 1 the start is 0 and the length 1, so the
  // whole picture shows.
  if (!radial_ || part >= 1) {
    // Start and length of the strip along one axis, as fractions of the picture. Rate 0 keeps the
    // full length, and rate 1 shrinks it with the percentage towards middle. For part 0.25, middle
    // 0.5 and rate 1 the strip starts at 0.375 and is 0.25 long.
    const auto span = [part](float middle, float rate) {
      return Vec2{middle * (1 - part) * rate, 1 - rate * (1 - part)};
    };
    const Vec2 x = span(middle_.x, rate_.x), y = span(middle_.y, rate_.y);  // start and length
    ink.a = static_cast<uint8_t>(std::lround(std::min(alpha, 1.0f) * 255));
    // Rows of the texture count downward while y in the node counts upward, so the cut is turned
    // over: the lowest quarter of the node takes the pixels from 0.75 of the height on.
    return r.quad(t, {all.x + x.x * all.w, all.y + (1 - y.x - y.y) * all.h, x.y * all.w, y.y * all.h},
                  {x.x * s.w, y.x * s.h, x.y * s.w, y.y * s.h}, world, ink);
  }
  const auto at = [&](Vec2 p) {  // p from the middle, -0.5 .. 0.5
    const Size whole = t.size();
    return Vertex{{(p.x + 0.5f) * s.w, (p.y + 0.5f) * s.h},
                  {(all.x + (p.x + 0.5f) * all.w) / whole.w, (all.y + (0.5f - p.y) * all.h) / whole.h},
                  ink};
  };
  const auto rim = [](float turn) {  // where the hand meets the picture's edge
    const float x = std::sin(turn * 2 * static_cast<float>(M_PI)), y = std::cos(turn * 2 * static_cast<float>(M_PI));
    // Stretches the direction until its longer component is 0.5. At turn 0.125 both are about
    // 0.707, which gives the corner (0.5, 0.5).
    const float reach = 0.5f / std::max(std::abs(x), std::abs(y));
    return Vec2{x * reach, y * reach};
  };
  std::vector<Vertex> sector;
  float from = 0;
  // The edge is straight only between corners, so the sector needs a new triangle at each corner
  // it passes. Part 0.3 gives two: 0 to 0.125, and 0.125 to 0.3.
  for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f, 1.0f}) {
    const float to = std::min(corner, part);
    sector.insert(sector.end(), {at({}), at(rim(from)), at(rim(to))});
    if (to >= part) break;
    from = to;
  }
  r.triangles(&t, sector, world, alpha);
}

}  // namespace engine
