// The public face: from local points and nodes' colours to pixels, and on to the batch.
#include "engine/gfx/renderer.h"

#include <array>
#include <cmath>

#include "engine/gfx/batch.h"

namespace engine {
namespace {

constexpr int kCircleSides = 48;
constexpr float kLargestCopy = 1 << 23;  // pixels; it needs that much memory when it reaches over the screen

// A turn of 180 or 360 degrees leaves a trace of skew that nobody can see.
bool straight(const Affine& m, const Rect& box) {
  // Adds up how many pixels the edges drift over the whole box, so a wide box tolerates a smaller
  // angle than a narrow one.
  return std::abs(m.b * box.w) + std::abs(m.c * box.h) < 0.02f;
}

bool same(SDL_Color a, SDL_Color b) {
  return a.r == b.r && a.g == b.g && a.b == b.b && a.a == b.a;
}
bool same(SDL_FPoint a, SDL_FPoint b) {
  return a.x == b.x && a.y == b.y;
}

std::pair<float, float> span(float a, float b, float c, float d) {
  return {std::min(std::min(a, b), std::min(c, d)), std::max(std::max(a, b), std::max(c, d))};
}

// Blending of a whole-coloured thing; pictures without a transparent pixel are copied as they are.
SDL_BlendMode modeOf(Blend blend, const Texture* t, bool solid) {
  // No blending means that the drawn value replaces what is there, alpha included; that is how
  // triangles() erases, with a colour of all zeros.
  if (blend == Blend::Erase) return SDL_BLENDMODE_NONE;
  if (blend == Blend::Add) return SDL_BLENDMODE_ADD;
  return t && t->opaque() && solid ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND;
}

}  // namespace

Affine Affine::inverse() const {
  const float det = a * d - b * c;
  // A flattened transform has no inverse. The zero matrix sends every point to the origin, instead
  // of spreading infinities.
  if (det == 0 || !std::isfinite(det)) return {0, 0, 0, 0, 0, 0};
  return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
}

struct Renderer::State : Batch {
  using Batch::Batch;
  Affine pixels;  // design points to pixels of the output
};

Renderer::Renderer(SDL_Renderer* to) : sdl_(to), state_(std::make_unique<State>(to)) {
  textures().setDevice(to);
}

Renderer::~Renderer() {
  state_.reset();
  textures().setDevice(nullptr);
}

// Fits the design into the output and centres it: 800 x 600 on 1920 x 1080 gives scale 1.8 and
// bars of 240 pixels left and right. The negative scale turns y over, so the design's origin lands
// at the bottom left, here at pixel (240, 1080). The design's sides must not be zero.
void Renderer::begin(Size design, Size output) {
  const float scale = std::min(output.w / design.w, output.h / design.h);
  const float x = std::round((output.w - design.w * scale) / 2), y = std::round((output.h - design.h * scale) / 2);
  state_->pixels = {scale, 0, 0, -scale, x, y + design.h * scale};
  SDL_RenderSetClipRect(sdl_, nullptr);
  SDL_SetRenderDrawColor(sdl_, 0, 0, 0, 255);
  SDL_RenderClear(sdl_);
  state_->begin({whole(x), whole(y), whole(design.w * scale), whole(design.h * scale)});
}

void Renderer::end() {
  state_->end();
  batches_ = state_->sent();
  SDL_RenderSetClipRect(sdl_, nullptr);
}

void Renderer::flush() {
  state_->flush();
}

void Renderer::quad(const Texture& t, Rect part, Rect box, const Affine& world, Color tint, Blend blend) {
  State& s = *state_;
  if (tint.a == 0 && blend != Blend::Erase) return;
  const Affine m = s.pixels * world;
  // a, b and c are the top left, top right and bottom right corners of the picture. An affine
  // transform keeps a parallelogram, so the fourth follows from them.
  const Vec2 a = m({box.x, box.y + box.h}), b = m({box.x + box.w, box.y + box.h}), c = m({box.x + box.w, box.y});
  const Vec2 d = a + c - b;
  const auto [left, right] = span(a.x, b.x, c.x, d.x);
  const auto [top, bottom] = span(a.y, b.y, c.y, d.y);
  if (!s.visible({left, top, right, bottom})) return;
  // Asked for only after the visibility test, so a picture off the screen is not uploaded for
  // nothing.
  SDL_Texture* pixelsOf = t.sdl();
  if (!pixelsOf) return;

  // Must follow sdl(), since the texture knows only from then on whether it is opaque.
  const SDL_BlendMode mode = modeOf(blend, &t, tint.a == 255);
  const Size size = t.size();
  const float u0 = part.x / size.w, v0 = part.y / size.h;
  const float u1 = (part.x + part.w) / size.w, v1 = (part.y + part.h) / size.h;
  const SDL_Color color{tint.r, tint.g, tint.b, tint.a};
  const SDL_Vertex corners[] = {{{a.x, a.y}, color, {u0, v0}},
                                {{b.x, b.y}, color, {u1, v0}},
                                {{c.x, c.y}, color, {u1, v1}},
                                {{d.x, d.y}, color, {u0, v1}}};
  // Measured on the upright box around the quad: 4096 x 2048 pixels just pass.
  const bool small = (right - left) * (bottom - top) <= kLargestCopy;
  if (s.software() && small && straight(m, box) && s.wholeInClip(corners, 4)) {
    return s.copy(pixelsOf, part, {a.x, a.y, c.x, c.y}, color, mode);
  }
  // When turn() declines, the quad goes on to the batch like the others.
  if (s.software() && s.wholeInClip(corners, 4) && s.turn(pixelsOf, part, a, b, c, color, mode)) return;
  s.bind(&t, pixelsOf, mode);
  if (!s.software() && !s.clippedByOutline()) {
    s.push(corners, 4);
  } else {
    s.add(corners, 4);
  }
}

// Takes the corners three by three; one or two left over at the end are ignored.
void Renderer::triangles(const Texture* t, std::span<const Vertex> v, const Affine& world, float alpha, Blend blend) {
  State& s = *state_;
  if ((alpha <= 0 && blend != Blend::Erase) || v.size() < 3) return;
  SDL_Texture* pixelsOf = t ? t->sdl() : nullptr;
  if (t && !pixelsOf) return;
  const Affine m = s.pixels * world;
  const float opacity = std::min(alpha, 1.0f);
  // The texture is not passed on, as each corner has its own alpha and even an opaque picture may
  // need blending.
  const SDL_BlendMode mode = modeOf(blend, nullptr, false);
  const auto place = [&](const Vertex& from) {
    const Vec2 p = m(from.at);
    if (blend == Blend::Erase) return SDL_Vertex{{p.x, p.y}, {0, 0, 0, 0}, {from.uv.x, from.uv.y}};
    const Color c = from.color;
    return SDL_Vertex{{p.x, p.y},
                      {c.r, c.g, c.b, static_cast<Uint8>(std::lround(static_cast<float>(c.a) * opacity))},
                      {from.uv.x, from.uv.y}};
  };
  for (size_t i = 0; i + 2 < v.size(); i += 3) {
    const std::array<SDL_Vertex, 3> corner{place(v[i]), place(v[i + 1]), place(v[i + 2])};
    // Looks for two triangles p q r and p r l that share a diagonal, such as (0,0) (0,10) (20,10)
    // and (0,0) (20,10) (20,0). Such a box can be filled in one go.
    if (s.software() && !t && i + 5 < v.size()) {  // perhaps an upright box of one colour
      const SDL_Vertex again = place(v[i + 3]), middle = place(v[i + 4]), last = place(v[i + 5]);
      const SDL_FPoint p = corner[0].position, q = corner[1].position, r = corner[2].position, l = last.position;
      const bool upright = (p.y == q.y && q.x == r.x && r.y == l.y && l.x == p.x) ||
                           (p.x == q.x && q.y == r.y && r.x == l.x && l.y == p.y);
      const bool plain = same(corner[0].color, corner[1].color) && same(corner[0].color, corner[2].color) &&
                         same(corner[0].color, last.color);
      if (upright && plain && same(again.position, p) && same(middle.position, r) && s.wholeInClip(corner.data(), 3) &&
          s.wholeInClip(&last, 1)) {
        s.fill({p.x, p.y, r.x, r.y}, corner[0].color, mode);
        // Steps over the second triangle; the loop itself steps over the first.
        i += 3;
        continue;
      }
    }
    s.bind(t, pixelsOf, mode);
    s.add(corner.data(), 3);
  }
}

void Renderer::pushClip(Rect box, const Affine& world) {
  const Affine m = state_->pixels * world;
  const Vec2 a = m({box.x, box.y + box.h}), b = m({box.x + box.w, box.y + box.h});
  const Vec2 c = m({box.x + box.w, box.y}), d = m({box.x, box.y});
  if (straight(m, box)) {
    // Sorted by size, because the y axis is turned over and the world may mirror or turn the box
    // by half.
    state_->pushBox({std::min(a.x, c.x), std::min(a.y, c.y), std::max(a.x, c.x), std::max(a.y, c.y)});
  } else {
    state_->pushOutline({{a.x, a.y}, {b.x, b.y}, {c.x, c.y}, {d.x, d.y}});
  }
}

void Renderer::pushClipCircle(Vec2 centre, float radius, const Affine& world) {
  const Affine m = state_->pixels * world;
  Outline o;
  for (int i = 0; i < kCircleSides; ++i) {
    const float angle = 2 * static_cast<float>(M_PI) * static_cast<float>(i) / kCircleSides;
    const Vec2 p = m(centre + Vec2{std::cos(angle), std::sin(angle)} * radius);
    o.push_back({p.x, p.y});
  }
  state_->pushOutline(std::move(o));
}

void Renderer::popClip() {
  state_->popClip();
}

// Output pixels for one local unit, along the axis that is stretched more.
float Renderer::density(const Affine& world) const {
  const Affine m = state_->pixels * world;
  return std::max(std::hypot(m.a, m.b), std::hypot(m.c, m.d));
}

// Moves a point so that it lands on a whole pixel: at scale 2 without offset, 5.3 lands on 10.6,
// is rounded to 11 and comes back as 5.5. Turned or flattened transforms return the point
// unchanged, which also avoids a division by zero.
Vec2 Renderer::snap(Vec2 local, const Affine& world) const {
  const Affine m = state_->pixels * world;
  if (!m.upright() || m.a == 0 || m.d == 0) return local;
  const Vec2 p = m(local);
  return {local.x + (std::round(p.x) - p.x) / m.a, local.y + (std::round(p.y) - p.y) / m.d};
}

void Renderer::paintInto(SDL_Texture* target, Size size, const std::function<void()>& paint) {
  State& s = *state_;
  // What is waiting belongs to the former target and must go there before the switch.
  s.flush();
  SDL_Texture* before = SDL_GetRenderTarget(sdl_);
  // On failure paint is not called, and neither the transform nor the clips have been touched yet.
  if (SDL_SetRenderTarget(sdl_, target) != 0) return;
  const Affine pixels = s.pixels;
  // The outer clips are in pixels of the other target, so they are put aside for a single one that
  // covers this target.
  Batch::Clips clips = s.exchangeClips({{{{0, 0, whole(size.w), whole(size.h)}, 0}}, {}});
  // One unit is one pixel here, with y still pointing up from the bottom edge.
  s.pixels = {1, 0, 0, -1, 0, size.h};
  paint();
  // Sends the rest while target, transform and clips still belong together; only then are the
  // former ones put back, which also lets calls nest.
  s.flush();
  SDL_SetRenderTarget(sdl_, before);
  s.pixels = pixels;
  s.exchangeClips(std::move(clips));
}

}  // namespace engine
