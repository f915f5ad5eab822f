// Pictures made on the spot.
#include "engine/gfx/stand_in.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/log.h"
#include "engine/gfx/pixels.h"
#include "engine/text/text.h"

namespace engine {

namespace {

constexpr int kStripe = 12, kBorder = 3;                     // pixels
constexpr uint32_t kCoral = 0xc0ff5a5f, kPale = 0x50ff5a5f;  // a, r, g, b

using Pixel = uint32_t (*)(int x, int y, int w, int h);

std::string made(const std::string& name, int w, int h, Pixel pixel) {
  if (frames().get(name)) return name;
  Pixels s = emptyPixels(w, h);
  if (!s) return "";
  for (int y = 0; y < h; ++y) {
    uint32_t* row = rowOf(s.get(), y);
    for (int x = 0; x < w; ++x) row[x] = pixel(x, y, w, h);
  }
  frames().alias(name, SpriteFrame::create(Texture::fromSurface(name, s.release()).get()));
  return name;
}

std::vector<Vertex> roundedBox(Size s) {
  constexpr int kSides = 6;  // of a corner
  const float r = std::min({24.0f, s.w / 2, s.h / 2});
  const Vec2 corners[] = {{s.w - r, s.h - r}, {r, s.h - r}, {r, r}, {s.w - r, r}};
  std::vector<Vec2> rim;
  for (int c = 0; c < 4; ++c) {
    for (int i = 0; i <= kSides; ++i) {
      const float a = (static_cast<float>(c) + static_cast<float>(i) / kSides) * std::numbers::pi_v<float> / 2;
      rim.push_back(corners[c] + Vec2{std::cos(a), std::sin(a)} * r);
    }
  }
  std::vector<Vertex> box;
  for (size_t i = 0; i < rim.size(); ++i) {
    for (const Vec2 p : {Vec2{s.w / 2, s.h / 2}, rim[i], rim[(i + 1) % rim.size()]}) box.push_back({p});
  }
  return box;
}

}  // namespace

std::string hatchedPicture(Size size) {
  const int w = static_cast<int>(std::clamp(size.w, 1.0f, 2048.0f)),
            h = static_cast<int>(std::clamp(size.h, 1.0f, 2048.0f));
  return made(strf("hatched %d x %d", w, h), w, h, [](int x, int y, int width, int height) {
    const bool rim = std::min({x, y, width - 1 - x, height - 1 - y}) < kBorder;
    return rim || (x + y) / kStripe % 2 == 0 ? kCoral : kPale;
  });
}

std::string clearPicture() {
  return made("nothing to see", 1, 1, [](int, int, int, int) { return uint32_t{0}; });
}

void Actor::draw(Renderer& r, Size size, const Look& look, const Pose& pose, const Affine& world, float alpha) {
  const float a = pose.rot * std::numbers::pi_v<float> / 180, s = std::sin(a) * pose.scale,
              c = std::cos(a) * pose.scale;
  const Vec2 middle{size.w / 2, size.h / 2};
  const Affine posed = world * Affine{c, -s, s, c, middle.x + pose.move.x, middle.y + pose.move.y} *
                       Affine{1, 0, 0, 1, -middle.x, -middle.y};
  Color tint = look.tint;
  tint.a = static_cast<uint8_t>(std::lround(std::clamp(alpha * pose.alpha, 0.0f, 1.0f) * 255));
  if (!look.picture || !look.picture->texture()) return drawWords(r, size, look, posed, tint);
  const Size p = look.picture->size();
  const float fit = std::min(size.w / p.w, size.h / p.h), w = p.w * fit, h = p.h * fit;
  r.quad(*look.picture->texture(), look.picture->pixels(), {middle.x - w / 2, middle.y - h / 2, w, h}, posed, tint);
}

void Actor::drawWords(Renderer& r, Size size, const Look& look, const Affine& world, Color tint) {
  if (size_ != size || box_.empty()) {
    size_ = size;
    box_ = roundedBox(size);
  }
  if (words_ != look.words || !glyphs_) {
    words_ = look.words;
    glyphs_ = drawText(words_, {.px = 22, .area = {size.w - 16, 0}}, glyphsSize_);
  }
  const Color face{uint8_t(tint.r / 4), uint8_t(tint.g / 3), uint8_t(tint.b / 2), 220};
  for (Vertex& v : box_) v.color = face;
  r.triangles(nullptr, box_, world, static_cast<float>(tint.a) / 255);
  if (!glyphs_) return;
  const Size l = glyphsSize_, p = glyphs_->size();
  r.quad(*glyphs_, {0, 0, p.w, p.h}, {(size.w - l.w) / 2, (size.h - l.h) / 2, l.w, l.h}, world, tint);
}

}  // namespace engine
