// One batch collects everything that shares texture, blending and clip. The software renderer gets upright boxes one by
// one as whole pixels: it copies them fast, and it breaks on large turned triangles, which are therefore cut up for it.
#include "engine/gfx/renderer.h"

#include <SDL_render.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/gfx/picture.h"
#include "engine/gfx/shapes.h"

namespace engine {
namespace {

constexpr int kPiece = 240;               // longest side of a turned piece, pixels
constexpr float kSmoothTurn = 512 * 512;  // pixels; larger turned pictures would take too long
constexpr int kCircleSides = 48;
constexpr float kLargestCopy = 1 << 23;  // pixels; it needs that much memory when it reaches over the screen
constexpr int kBatch = 60000;            // vertices

SDL_Rect overlap(const SDL_Rect& a, const SDL_Rect& b) {
  SDL_Rect both{};
  SDL_IntersectRect(&a, &b, &both);
  return both;
}

int whole(float v) {  // the nearest; halves go up
  const float high = std::clamp(v, -1e6f, 1e6f) + 0.5f;
  const int cut = static_cast<int>(high);  // towards 0, without a call
  return cut - (high < static_cast<float>(cut));
}

SDL_Rect wholePixels(Rect part) {
  const int x = whole(part.x), y = whole(part.y);
  return {x, y, std::max(1, whole(part.x + part.w) - x), std::max(1, whole(part.y + part.h) - y)};
}

// A turn of 180 or 360 degrees leaves a trace of skew that nobody can see.
bool straight(const Affine& m, const Rect& box) {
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

}  // namespace

Affine Affine::inverse() const {
  const float det = a * d - b * c;
  if (det == 0 || !std::isfinite(det)) return {0, 0, 0, 0, 0, 0};
  return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
}

struct Renderer::State {
  struct Clip {
    SDL_Rect box;
    size_t outlines;  // how many of them hold
    Bounds edges;     // of the box
    Clip(SDL_Rect b, size_t n)
        : box(b),
          outlines(n),
          edges{static_cast<float>(b.x), static_cast<float>(b.y), static_cast<float>(b.x + b.w),
                static_cast<float>(b.y + b.h)} {}
  };

  SDL_Renderer* sdl = nullptr;
  int* batches = nullptr;
  bool software = false;
  Affine pixels;  // design points to pixels of the output, whose y points downward

  RefPtr<Texture> texture;  // kept until the batch has gone
  SDL_Texture* bound = nullptr;
  SDL_BlendMode mode = SDL_BLENDMODE_BLEND;
  const std::unique_ptr<SDL_Vertex[]> vertices{new SDL_Vertex[kBatch]};
  const std::unique_ptr<int[]> indices{new int[3 * kBatch]};
  int corners = 0, used = 0;  // vertices and indices that wait

  std::vector<Clip> clips;
  std::vector<Outline> outlines;
  SDL_Rect applied{0, 0, -1, -1};
  Shape shape, spare, piece;

  void flush() {
    if (used == 0) return;
    if (bound) {
      SDL_SetTextureBlendMode(bound, mode);
    } else {
      SDL_SetRenderDrawBlendMode(sdl, mode);
    }
    SDL_RenderGeometry(sdl, bound, vertices.get(), corners, indices.get(), used);
    ++*batches;
    corners = used = 0;
  }

  void applyClip() {
    const SDL_Rect& box = clips.back().box;
    if (SDL_RectEquals(&box, &applied)) return;
    flush();
    applied = box;
    SDL_RenderSetClipRect(sdl, &box);
  }

  // Blending of a whole-coloured thing; pictures without a transparent pixel are copied as they are.
  static SDL_BlendMode modeOf(Blend blend, const Texture* t, bool solid) {
    if (blend == Blend::Erase) return SDL_BLENDMODE_NONE;
    if (blend == Blend::Add) return SDL_BLENDMODE_ADD;
    return t && t->opaque() && solid ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND;
  }

  void bind(const Texture* t, SDL_Texture* pixelsOf, SDL_BlendMode with) {
    applyClip();
    if (bound == pixelsOf && mode == with) return;
    flush();
    if (bound != pixelsOf) texture = const_cast<Texture*>(t);
    bound = pixelsOf;
    mode = with;
  }

  bool visible(const Bounds& b) const {
    const Bounds& c = clips.back().edges;
    return b.right > c.left && b.bottom > c.top && b.left < c.right && b.top < c.bottom;
  }

  bool wholeInClip(const SDL_Vertex* v, size_t n) const {
    return std::all_of(outlines.begin(), outlines.end(), [&](const Outline& o) { return inside(o, v, n); });
  }

  void push(const SDL_Vertex* v, int n) {  // a convex shape as a fan
    if (corners + n > kBatch) flush();
    std::copy_n(v, n, &vertices[corners]);
    int* to = &indices[used];
    for (int i = 2; i < n; ++i, to += 3) {
      to[0] = corners;
      to[1] = corners + i - 1;
      to[2] = corners + i;
    }
    used += 3 * (n - 2);
    corners += n;
  }
  void push(const Shape& s) { push(s.data(), static_cast<int>(s.size())); }

  // Two triangles that meet from the upper left to the lower right and fill an upright box are copied by the software
  // renderer as if the picture stood upright in it too.
  static void crossUpwards(Shape& box) {
    const SDL_FPoint from = box[0].position, to = box[2].position;
    if ((from.x - to.x) * (from.y - to.y) > 0) std::rotate(box.begin(), box.begin() + 1, box.end());
  }

  void pushPieces(const Shape& s) {
    const Bounds b = boundsOf(s.data(), s.size());
    if (b.right - b.left <= kPiece && b.bottom - b.top <= kPiece) return push(s);
    // Cut between two pixels' edges: rounding then takes both sides of a cut the same way, and no row is drawn twice.
    for (float y = std::floor(b.top) - 0.5f; y < b.bottom; y += kPiece) {
      for (float x = std::floor(b.left) - 0.5f; x < b.right; x += kPiece) {
        piece = s;
        cut(piece, spare, Bounds{x, y, x + kPiece, y + kPiece});
        if (piece.size() == 4) crossUpwards(piece);
        if (piece.size() > 2) push(piece);
      }
    }
  }

  // Any convex shape, after `bind`.
  void add(const SDL_Vertex* v, int n) {
    const Bounds b = boundsOf(v, n);
    if (!visible(b)) return;
    const bool clipped = !outlines.empty() && !wholeInClip(v, n);
    if (!clipped && !software) return push(v, n);
    shape.assign(v, v + n);
    if (clipped) {
      for (const Outline& o : outlines) cut(shape, spare, o);
    }
    if (software) {  // the part outside the clip would cost time too
      const Bounds& c = clips.back().edges;
      cut(shape, spare, Bounds{c.left - 1, c.top - 1, c.right + 1, c.bottom + 1});
    }
    if (shape.size() < 3) return;
    if (software) {
      pushPieces(shape);
    } else {
      push(shape);
    }
  }

  // An upright box on the software renderer. `from` may run backwards: mirrored.
  void copy(SDL_Texture* pixelsOf, Rect part, const Bounds& to, SDL_Color tint, SDL_BlendMode with) {
    applyClip();
    flush();
    const SDL_Rect from = wholePixels(part);
    const bool mirrored = to.left > to.right, upsideDown = to.top > to.bottom;
    const float left = std::min(to.left, to.right), top = std::min(to.top, to.bottom);
    const float w = std::abs(to.right - to.left), h = std::abs(to.bottom - to.top);
    SDL_Rect box{whole(left), whole(top), whole(left + w) - whole(left), whole(top + h) - whole(top)};
    if (std::abs(w - part.w) < 0.01f) box.w = from.w;  // in its own size: copied, not scaled
    if (std::abs(h - part.h) < 0.01f) box.h = from.h;
    if (box.w <= 0 || box.h <= 0) return;
    SDL_SetTextureBlendMode(pixelsOf, with);
    SDL_SetTextureColorMod(pixelsOf, tint.r, tint.g, tint.b);
    SDL_SetTextureAlphaMod(pixelsOf, tint.a);
    const int flip = (mirrored ? SDL_FLIP_HORIZONTAL : 0) | (upsideDown ? SDL_FLIP_VERTICAL : 0);
    if (flip) {
      SDL_RenderCopyEx(sdl, pixelsOf, &from, &box, 0, nullptr, static_cast<SDL_RendererFlip>(flip));
    } else {
      SDL_RenderCopy(sdl, pixelsOf, &from, &box);
    }
    ++*batches;
  }

  // A small turned picture without skew: smoother than triangles, which take the nearest pixel. False: not one.
  bool turn(SDL_Texture* pixelsOf, Rect part, Vec2 a, Vec2 b, Vec2 c, SDL_Color tint, SDL_BlendMode with) {
    const Vec2 x = b - a, y = c - b;
    const float w = std::hypot(x.x, x.y), h = std::hypot(y.x, y.y);
    if (w < 1 || h < 1 || w * h > kSmoothTurn || std::abs(x.x * y.x + x.y * y.y) > 0.01f * w * h) return false;
    applyClip();
    flush();
    const SDL_Rect from = wholePixels(part);
    const bool mirrored = x.x * y.y - x.y * y.x < 0;
    const float angle = std::atan2(x.y, x.x) * 180 / static_cast<float>(M_PI) + (mirrored ? 180.0f : 0.0f);
    const SDL_FRect box{(a.x + c.x - w) / 2, (a.y + c.y - h) / 2, w, h};
    SDL_SetTextureBlendMode(pixelsOf, with == SDL_BLENDMODE_NONE ? SDL_BLENDMODE_BLEND : with);
    SDL_SetTextureColorMod(pixelsOf, tint.r, tint.g, tint.b);
    SDL_SetTextureAlphaMod(pixelsOf, tint.a);
    SDL_RenderCopyExF(sdl, pixelsOf, &from, &box, angle, nullptr, mirrored ? SDL_FLIP_HORIZONTAL : SDL_FLIP_NONE);
    ++*batches;
    return true;
  }

  void fill(const Bounds& b, SDL_Color c, SDL_BlendMode with) {
    applyClip();
    flush();
    const int x = whole(std::min(b.left, b.right)), y = whole(std::min(b.top, b.bottom));
    const SDL_Rect box{x, y, whole(std::max(b.left, b.right)) - x, whole(std::max(b.top, b.bottom)) - y};
    if (box.w <= 0 || box.h <= 0) return;
    SDL_SetRenderDrawBlendMode(sdl, with);
    SDL_SetRenderDrawColor(sdl, c.r, c.g, c.b, c.a);
    SDL_RenderFillRect(sdl, &box);
    ++*batches;
  }

  void pushBox(const Bounds& b) {
    const int x = whole(b.left), y = whole(b.top);
    const SDL_Rect box{x, y, std::max(0, whole(b.right) - x), std::max(0, whole(b.bottom) - y)};
    clips.push_back({overlap(clips.back().box, box), outlines.size()});
  }

  void pushOutline(Outline o) {
    Bounds b{o[0].x, o[0].y, o[0].x, o[0].y};
    for (const SDL_FPoint p : o) {
      b = {std::min(b.left, p.x), std::min(b.top, p.y), std::max(b.right, p.x), std::max(b.bottom, p.y)};
    }
    turnClockwise(o);
    outlines.push_back(std::move(o));
    pushBox({std::floor(b.left), std::floor(b.top), std::ceil(b.right), std::ceil(b.bottom)});
  }
};

Renderer::Renderer(SDL_Renderer* to) : sdl_(to), state_(std::make_unique<State>()) {
  state_->sdl = to;
  state_->batches = &batches_;
  SDL_RendererInfo info{};
  if (SDL_GetRendererInfo(to, &info) == 0) state_->software = info.flags & SDL_RENDERER_SOFTWARE;
  textures().setDevice(to);
}

Renderer::~Renderer() {
  state_->texture = nullptr;
  textures().setDevice(nullptr);
}

void Renderer::begin(Size design, Size output) {
  State& s = *state_;
  batches_ = 0;
  const float scale = std::min(output.w / design.w, output.h / design.h);
  const float x = std::round((output.w - design.w * scale) / 2), y = std::round((output.h - design.h * scale) / 2);
  s.pixels = {scale, 0, 0, -scale, x, y + design.h * scale};
  SDL_RenderSetClipRect(sdl_, nullptr);
  SDL_SetRenderDrawColor(sdl_, 0, 0, 0, 255);
  SDL_RenderClear(sdl_);
  s.outlines.clear();
  s.clips = {{{whole(x), whole(y), whole(design.w * scale), whole(design.h * scale)}, 0}};
  s.applied = {0, 0, -1, -1};
}

void Renderer::end() {
  state_->flush();
  state_->texture = nullptr;
  state_->bound = nullptr;
  SDL_RenderSetClipRect(sdl_, nullptr);
  state_->applied = {0, 0, -1, -1};
}

void Renderer::flush() {
  state_->flush();
}

void Renderer::quad(const Texture& t, Rect part, Rect box, const Affine& world, Color tint, Blend blend) {
  State& s = *state_;
  if (tint.a == 0 && blend != Blend::Erase) return;
  const Affine m = s.pixels * world;
  const Vec2 a = m({box.x, box.y + box.h}), b = m({box.x + box.w, box.y + box.h}), c = m({box.x + box.w, box.y});
  const Vec2 d = a + c - b;
  const auto [left, right] = span(a.x, b.x, c.x, d.x);
  const auto [top, bottom] = span(a.y, b.y, c.y, d.y);
  if (!s.visible({left, top, right, bottom})) return;
  SDL_Texture* pixelsOf = t.sdl();
  if (!pixelsOf) return;

  const SDL_BlendMode mode = State::modeOf(blend, &t, tint.a == 255);
  const Size size = t.size();
  const float u0 = part.x / size.w, v0 = part.y / size.h;
  const float u1 = (part.x + part.w) / size.w, v1 = (part.y + part.h) / size.h;
  const SDL_Color color{tint.r, tint.g, tint.b, tint.a};
  const SDL_Vertex corners[] = {{{a.x, a.y}, color, {u0, v0}},
                                {{b.x, b.y}, color, {u1, v0}},
                                {{c.x, c.y}, color, {u1, v1}},
                                {{d.x, d.y}, color, {u0, v1}}};
  const bool small = (right - left) * (bottom - top) <= kLargestCopy;
  if (s.software && small && straight(m, box) && s.wholeInClip(corners, 4)) {
    return s.copy(pixelsOf, part, {a.x, a.y, c.x, c.y}, color, mode);
  }
  if (s.software && s.wholeInClip(corners, 4) && s.turn(pixelsOf, part, a, b, c, color, mode)) return;
  s.bind(&t, pixelsOf, mode);
  if (!s.software && s.outlines.empty()) {
    s.push(corners, 4);
  } else {
    s.add(corners, 4);
  }
}

void Renderer::triangles(const Texture* t, std::span<const Vertex> v, const Affine& world, float alpha, Blend blend) {
  State& s = *state_;
  if ((alpha <= 0 && blend != Blend::Erase) || v.size() < 3) return;
  SDL_Texture* pixelsOf = t ? t->sdl() : nullptr;
  if (t && !pixelsOf) return;
  const Affine m = s.pixels * world;
  const float opacity = std::min(alpha, 1.0f);
  const SDL_BlendMode mode = State::modeOf(blend, nullptr, false);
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
    if (s.software && !t && i + 5 < v.size()) {  // perhaps an upright box of one colour
      const SDL_Vertex again = place(v[i + 3]), middle = place(v[i + 4]), last = place(v[i + 5]);
      const SDL_FPoint p = corner[0].position, q = corner[1].position, r = corner[2].position, l = last.position;
      const bool upright = (p.y == q.y && q.x == r.x && r.y == l.y && l.x == p.x) ||
                           (p.x == q.x && q.y == r.y && r.x == l.x && l.y == p.y);
      const bool plain = same(corner[0].color, corner[1].color) && same(corner[0].color, corner[2].color) &&
                         same(corner[0].color, last.color);
      if (upright && plain && same(again.position, p) && same(middle.position, r) && s.wholeInClip(corner.data(), 3) &&
          s.wholeInClip(&last, 1)) {
        s.fill({p.x, p.y, r.x, r.y}, corner[0].color, mode);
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
  State& s = *state_;
  s.clips.pop_back();
  s.outlines.resize(s.clips.back().outlines);
}

float Renderer::density(const Affine& world) const {
  const Affine m = state_->pixels * world;
  return std::max(std::hypot(m.a, m.b), std::hypot(m.c, m.d));
}

Vec2 Renderer::snap(Vec2 local, const Affine& world) const {
  const Affine m = state_->pixels * world;
  if (!m.upright() || m.a == 0 || m.d == 0) return local;
  const Vec2 p = m(local);
  return {local.x + (std::round(p.x) - p.x) / m.a, local.y + (std::round(p.y) - p.y) / m.d};
}

void Renderer::paintInto(SDL_Texture* target, Size size, const std::function<void()>& paint) {
  State& s = *state_;
  s.flush();
  SDL_Texture* before = SDL_GetRenderTarget(sdl_);
  if (SDL_SetRenderTarget(sdl_, target) != 0) return;
  const Affine pixels = s.pixels;
  auto clips = std::exchange(s.clips, {{{0, 0, whole(size.w), whole(size.h)}, 0}});
  auto outlines = std::exchange(s.outlines, {});
  s.pixels = {1, 0, 0, -1, 0, size.h};
  s.applied = {0, 0, -1, -1};
  paint();
  s.flush();
  SDL_SetRenderTarget(sdl_, before);
  s.pixels = pixels;
  s.clips = std::move(clips);
  s.outlines = std::move(outlines);
  s.applied = {0, 0, -1, -1};
}

}  // namespace engine
