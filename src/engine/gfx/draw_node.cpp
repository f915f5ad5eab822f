// Lines and dots as triangles that stay until they are cleared. A thin rim that fades out keeps their edges smooth.
#include <algorithm>
#include <cmath>

#include "engine/gfx/draw.h"

namespace engine {
namespace {

constexpr float kSmooth = 0.75f;  // points

// Part of a disc: full up to `radius`, gone at `reach`. Angles in radians.
void sector(std::vector<Vertex>& out, Vec2 p, float from, float to, float radius, float reach, Color c) {
  // Larger discs get more steps, but fewer per point: half a disc with reach 16 takes 13. `to`
  // must not be less than `from`.
  const int steps = std::clamp(static_cast<int>(std::ceil(std::sqrt(reach) * (to - from))), 4, 64);
  // The same colour at no opacity, so that the rim fades without darkening.
  const Color none{c.r, c.g, c.b, 0};
  for (int i = 0; i < steps; ++i) {
    const float a = std::lerp(from, to, static_cast<float>(i) / static_cast<float>(steps));
    const float b = std::lerp(from, to, static_cast<float>(i + 1) / static_cast<float>(steps));
    const Vec2 u{std::cos(a), std::sin(a)}, v{std::cos(b), std::sin(b)};
    const Vertex inner{p + u * radius, {}, c}, next{p + v * radius, {}, c};
    const Vertex outer{p + u * reach, {}, none}, last{p + v * reach, {}, none};
    // With no full part, the rim alone starts at the centre.
    if (radius > 0) out.insert(out.end(), {Vertex{p, {}, c}, inner, next});
    if (reach > radius) out.insert(out.end(), {inner, outer, last, inner, last, next});
  }
}

}  // namespace

DrawNode* DrawNode::create() {
  return make<DrawNode>();
}

void DrawNode::segment(Vec2 a, Vec2 b, float width, Color c, float glow) {
  const Vec2 d = b - a;
  const float length = std::hypot(d.x, d.y);
  // Width 4 is full to 1.625 from the middle and gone at 2.375; with glow 3 it is full to 2 and
  // gone at 5. A very thin line keeps only its rim.
  const float radius = std::max(0.0f, width / 2 - (glow > 0 ? 0 : kSmooth / 2)),
              reach = width / 2 + std::max(glow, kSmooth / 2);
  if (width <= 0) return;
  const float half = static_cast<float>(M_PI) / 2, turn = length > 0 ? std::atan2(d.y, d.x) : 0;
  // The half discs face away from each other and meet the strips without overlapping, so a half
  // transparent line is no denser at its ends. With no length they form a dot, and the return
  // below avoids dividing by zero.
  sector(triangles_, a, turn + half, turn + 3 * half, radius, reach, c);
  sector(triangles_, b, turn - half, turn + half, radius, reach, c);
  if (length <= 0) return;
  const Vec2 side{-d.y / length, d.x / length};
  const Color none{c.r, c.g, c.b, 0};
  const auto strip = [&](float from, Color first, float to, Color last) {
    const Vertex p{a + side * from, {}, first}, q{b + side * from, {}, first};
    const Vertex r{b + side * to, {}, last}, s{a + side * to, {}, last};
    triangles_.insert(triangles_.end(), {p, q, r, p, r, s});
  };
  strip(-radius, c, radius, c);
  strip(radius, c, reach, none);
  strip(-radius, c, -reach, none);
}

void DrawNode::dot(Vec2 p, float radius, Color c) {
  if (radius <= 0) return;
  sector(triangles_, p, 0, 2 * static_cast<float>(M_PI), std::max(0.0f, radius - kSmooth / 2), radius + kSmooth / 2, c);
}

void DrawNode::draw(Renderer& r, const Affine& world, float alpha) {
  // The triangles stay in the node's own coordinates; place and opacity are given anew at each
  // drawing, so moving the node rebuilds nothing.
  r.triangles(nullptr, triangles_, world, alpha, erase_ ? Blend::Erase : Blend::Alpha);
}

}  // namespace engine
