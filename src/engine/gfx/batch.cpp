/*
 * Collects convex shapes as indexed triangles and hands them to SDL in one call when texture,
 * blending or clip changes, or room runs out. `copy`, `turn` and `fill` go to SDL at once, but
 * send the waiting triangles first, so that things cover each other in the order they were drawn.
 * Clips form a stack whose last box is already the overlap of those below it, so the last one
 * alone tells what shows. `begin` lays the lowest box and must come before any drawing or clip;
 * `end` sends the rest.
 */
#include "engine/gfx/batch.h"

#include <cmath>

namespace engine {
namespace {

constexpr int kPiece = 240;               // longest side of a turned piece, pixels
constexpr float kSmoothTurn = 512 * 512;  // pixels; larger turned pictures would take too long
constexpr float kThin = 3;                // pixels; SDL turns thinner ones into nothing
constexpr SDL_Rect kNone{0, 0, -1, -1};

SDL_Rect overlap(const SDL_Rect& a, const SDL_Rect& b) {
  SDL_Rect both{};
  SDL_IntersectRect(&a, &b, &both);
  return both;
}

SDL_Rect wholePixels(Rect part) {
  // Rounds both edges, not the size, so that neighbouring parts share an edge: 5.2 wide from 10.4
  // runs from 10 to 16. A sliver still gets one pixel.
  const int x = whole(part.x), y = whole(part.y);
  return {x, y, std::max(1, whole(part.x + part.w) - x), std::max(1, whole(part.y + part.h) - y)};
}

// Two triangles that meet from the upper left to the lower right and fill an upright box are copied by the software
// renderer as if the picture stood upright in it too.
void crossUpwards(Shape& box) {
  // From (0,0) to (10,10) the product is 100, so the list begins one corner later and the shared
  // side runs from (10,0) to (0,10).
  const SDL_FPoint from = box[0].position, to = box[2].position;
  if ((from.x - to.x) * (from.y - to.y) > 0) std::rotate(box.begin(), box.begin() + 1, box.end());
}

void setTint(SDL_Texture* t, SDL_Color tint, SDL_BlendMode mode) {
  SDL_SetTextureBlendMode(t, mode);
  SDL_SetTextureColorMod(t, tint.r, tint.g, tint.b);
  SDL_SetTextureAlphaMod(t, tint.a);
}

}  // namespace

Batch::Clip::Clip(const SDL_Rect& b, size_t n)
    : box(b),
      outlines(n),
      edges{static_cast<float>(b.x), static_cast<float>(b.y), static_cast<float>(b.x + b.w),
            static_cast<float>(b.y + b.h)} {}

Batch::Batch(SDL_Renderer* to) : sdl_(to) {
  SDL_RendererInfo info{};
  if (SDL_GetRendererInfo(to, &info) == 0) software_ = info.flags & SDL_RENDERER_SOFTWARE;
}

void Batch::begin(const SDL_Rect& box) {
  sent_ = 0;
  // This lowest box must stay, since `popClip` reads the one beneath what it removes.
  clips_ = {{{box, 0}}, {}};
  applied_ = kNone;
}

void Batch::end() {
  flush();
  texture_ = nullptr;
  bound_ = nullptr;
  applied_ = kNone;
}

void Batch::flush() {
  if (used_ == 0) return;
  // Without a texture, SDL takes the blending of triangles from the renderer's draw mode.
  if (bound_) {
    SDL_SetTextureBlendMode(bound_, mode_);
  } else {
    SDL_SetRenderDrawBlendMode(sdl_, mode_);
  }
  SDL_RenderGeometry(sdl_, bound_, vertices_.get(), corners_, indices_.get(), used_);
  ++sent_;
  corners_ = used_ = 0;
}

// ---- clips

void Batch::setClip() {
  // The waiting triangles belong to the old clip and must leave before SDL learns of the new one.
  flush();
  applied_ = clips_.boxes.back().box;
  SDL_RenderSetClipRect(sdl_, &applied_);
}

void Batch::pushBox(const Bounds& b) {
  const int x = whole(b.left), y = whole(b.top);
  const SDL_Rect box{x, y, std::max(0, whole(b.right) - x), std::max(0, whole(b.bottom) - y)};
  clips_.boxes.push_back({overlap(clips_.boxes.back().box, box), clips_.outlines.size()});
}

void Batch::pushOutline(Outline o) {
  Bounds b{o[0].x, o[0].y, o[0].x, o[0].y};
  for (const SDL_FPoint p : o) {
    b = {std::min(b.left, p.x), std::min(b.top, p.y), std::max(b.right, p.x), std::max(b.bottom, p.y)};
  }
  // The outline goes in before its box, so that the count stored with the box includes it. Needs
  // at least one point, as the bounds start from `o[0]`.
  turnClockwise(o);
  clips_.outlines.push_back(std::move(o));
  // Rounded outward, 3.2 to 7.1 becomes 3 to 8, so that pixels the outline only touches are not
  // lost.
  pushBox({std::floor(b.left), std::floor(b.top), std::ceil(b.right), std::ceil(b.bottom)});
}

void Batch::popClip() {
  clips_.boxes.pop_back();
  // Boxes that count 0, 1 and 2 outlines leave one outline when the last box goes; a plain box
  // takes none with it.
  clips_.outlines.resize(clips_.boxes.back().outlines);
}

Batch::Clips Batch::exchangeClips(Clips clips) {
  applied_ = kNone;
  return std::exchange(clips_, std::move(clips));
}

// ---- convex shapes

void Batch::add(const SDL_Vertex* v, int n) {
  // The cheap tests come first: what lies outside is dropped, and without the software renderer a
  // shape that no outline cuts goes on uncopied. Otherwise each outline cuts what the one before
  // it left.
  const Bounds b = boundsOf(v, n);
  if (!visible(b)) return;
  const bool clipped = clippedByOutline() && !wholeInClip(v, n);
  if (!clipped && !software_) return push(v, n);
  shape_.assign(v, v + n);
  if (clipped) {
    for (const Outline& o : clips_.outlines) cut(shape_, spare_, o);
  }
  if (software_) {  // the part outside the clip would cost time too
    const Bounds& c = clips_.boxes.back().edges;
    // One pixel of margin keeps the new edges out of sight; SDL's own clip makes the visible edge.
    cut(shape_, spare_, Bounds{c.left - 1, c.top - 1, c.right + 1, c.bottom + 1});
  }
  if (shape_.size() < 3) return;
  if (software_) {
    pushPieces(shape_);
  } else {
    push(shape_);
  }
}

void Batch::pushPieces(const Shape& s) {
  const Bounds b = boundsOf(s.data(), s.size());
  if (b.right - b.left <= kPiece && b.bottom - b.top <= kPiece) return push(s);
  // Cut between two pixels' edges: rounding then takes both sides of a cut the same way, and no row is drawn twice.
  for (float y = std::floor(b.top) - 0.5f; y < b.bottom; y += kPiece) {
    // A shape from 10.3 to 510.3 gets columns that begin at 9.5, 249.5 and 489.5. Cells it doesn't
    // reach leave fewer than three corners and are skipped.
    for (float x = std::floor(b.left) - 0.5f; x < b.right; x += kPiece) {
      // Each cell cuts a fresh copy, because `s` is `shape_` itself and the next cell needs it
      // whole.
      piece_ = s;
      cut(piece_, spare_, Bounds{x, y, x + kPiece, y + kPiece});
      if (piece_.size() == 4) crossUpwards(piece_);
      if (piece_.size() > 2) push(piece_);
    }
  }
}

// ---- at once

void Batch::copy(SDL_Texture* pixelsOf, Rect part, const Bounds& to, SDL_Color tint, SDL_BlendMode mode) {
  applyClip();
  flush();
  const SDL_Rect from = wholePixels(part);
  const bool mirrored = to.left > to.right, upsideDown = to.top > to.bottom;
  const float left = std::min(to.left, to.right), top = std::min(to.top, to.bottom);
  const float w = std::abs(to.right - to.left), h = std::abs(to.bottom - to.top);
  SDL_Rect box{whole(left), whole(top), whole(left + w) - whole(left), whole(top + h) - whole(top)};
  // A part 10.2 wide from 0.4 covers 11 pixels, but placed at 1 it would round to 10; taking over
  // the source size avoids squeezing it by a pixel.
  if (std::abs(w - part.w) < 0.01f) box.w = from.w;  // in its own size: copied, not scaled
  if (std::abs(h - part.h) < 0.01f) box.h = from.h;
  if (box.w <= 0 || box.h <= 0) return;
  setTint(pixelsOf, tint, mode);
  int flip = (mirrored ? SDL_FLIP_HORIZONTAL : 0) | (upsideDown ? SDL_FLIP_VERTICAL : 0);
  double angle = 0;
  if (!flip && mode == SDL_BLENDMODE_BLEND && box.w == from.w && box.h == from.h && SDL_GetRenderTarget(sdl_)) {
    // Copied plainly into another picture, half transparent pixels become opaque since SDL 3. Half a turn that is
    // mirrored back looks the same and keeps their alpha.
    flip = SDL_FLIP_HORIZONTAL | SDL_FLIP_VERTICAL;
    angle = 180;
  }
  if (flip) {
    SDL_RenderCopyEx(sdl_, pixelsOf, &from, &box, angle, nullptr, static_cast<SDL_RendererFlip>(flip));
  } else {
    SDL_RenderCopy(sdl_, pixelsOf, &from, &box);
  }
  ++sent_;
}

bool Batch::turn(SDL_Texture* pixelsOf, Rect part, Vec2 a, Vec2 b, Vec2 c, SDL_Color tint, SDL_BlendMode mode) {
  const Vec2 x = b - a, y = c - b;
  const float w = std::hypot(x.x, x.y), h = std::hypot(y.x, y.y);
  // The last test compares the cosine between the sides with 0.01, about half a degree off a right
  // angle. Refusing comes before anything is sent, so the caller can still draw it another way.
  if (w < kThin || h < kThin || w * h > kSmoothTurn || std::abs(x.x * y.x + x.y * y.y) > 0.01f * w * h) return false;
  applyClip();
  flush();
  const SDL_Rect from = wholePixels(part);
  // With y downward, sides (10,0) and (0,5) give 50: not mirrored. With (0,-5) the picture stands
  // on its head, which is a sideways flip plus half a turn, hence the extra 180.
  const bool mirrored = x.x * y.y - x.y * y.x < 0;
  const float angle = std::atan2(x.y, x.x) * 180 / static_cast<float>(M_PI) + (mirrored ? 180.0f : 0.0f);
  // The box as it lies before turning, centred between the opposite corners `a` and `c`, since SDL
  // turns it about its middle.
  const SDL_FRect box{(a.x + c.x - w) / 2, (a.y + c.y - h) / 2, w, h};
  setTint(pixelsOf, tint, mode == SDL_BLENDMODE_NONE ? SDL_BLENDMODE_BLEND : mode);
  SDL_RenderCopyExF(sdl_, pixelsOf, &from, &box, angle, nullptr, mirrored ? SDL_FLIP_HORIZONTAL : SDL_FLIP_NONE);
  ++sent_;
  return true;
}

void Batch::fill(const Bounds& b, SDL_Color c, SDL_BlendMode mode) {
  applyClip();
  flush();
  // Takes edges in either order; a box from 3.1 to 3.4 rounds to nothing and is not drawn.
  const int x = whole(std::min(b.left, b.right)), y = whole(std::min(b.top, b.bottom));
  const SDL_Rect box{x, y, whole(std::max(b.left, b.right)) - x, whole(std::max(b.top, b.bottom)) - y};
  if (box.w <= 0 || box.h <= 0) return;
  SDL_SetRenderDrawBlendMode(sdl_, mode);
  SDL_SetRenderDrawColor(sdl_, c.r, c.g, c.b, c.a);
  SDL_RenderFillRect(sdl_, &box);
  ++sent_;
}

}  // namespace engine
