#pragma once

// What the renderer draws with. One batch collects everything that shares texture, blending and clip. The software
// renderer gets upright boxes one by one as whole pixels: it copies them fast, and it breaks on large turned triangles,
// which are therefore cut up for it.
#include <SDL_render.h>

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/gfx/picture.h"
#include "engine/gfx/shapes.h"

namespace engine {

inline int whole(float v) {  // the nearest; halves go up
  const float high = std::clamp(v, -1e6f, 1e6f) + 0.5f;
  const int cut = static_cast<int>(high);  // towards 0, without a call
  return cut - (high < static_cast<float>(cut));
}

// Everything in pixels of the target, y downward.
class Batch {
 public:
  explicit Batch(SDL_Renderer* to);
  bool software() const { return software_; }
  int sent() const { return sent_; }  // since `begin`
  void begin(const SDL_Rect& box);    // nothing outside the box is drawn
  void end();
  void flush();

  // ---- clips
  struct Clip {
    SDL_Rect box;
    size_t outlines;  // how many of them hold
    Bounds edges;     // of the box
    Clip(const SDL_Rect& b, size_t n);
  };
  struct Clips {
    std::vector<Clip> boxes{};
    std::vector<Outline> outlines{};
  };
  void pushBox(const Bounds& b);
  void pushOutline(Outline o);
  void popClip();
  Clips exchangeClips(Clips clips);  // for another target; all that was drawn must have been sent
  bool clippedByOutline() const { return !clips_.outlines.empty(); }
  bool visible(const Bounds& b) const {
    const Bounds& c = clips_.boxes.back().edges;
    return b.right > c.left && b.bottom > c.top && b.left < c.right && b.top < c.bottom;
  }
  bool wholeInClip(const SDL_Vertex* v, size_t n) const {
    return std::ranges::all_of(clips_.outlines, [&](const Outline& o) { return inside(o, v, n); });
  }

  // ---- convex shapes; `bind` first
  void bind(const Texture* t, SDL_Texture* pixelsOf, SDL_BlendMode mode) {
    applyClip();
    if (bound_ == pixelsOf && mode_ == mode) return;
    flush();
    if (bound_ != pixelsOf) texture_ = const_cast<Texture*>(t);
    bound_ = pixelsOf;
    mode_ = mode;
  }
  void push(const SDL_Vertex* v, int n) {  // as it is
    if (corners_ + n > kRoom) flush();
    std::copy_n(v, n, &vertices_[corners_]);
    int* to = &indices_[used_];
    for (int i = 2; i < n; ++i, to += 3) {
      to[0] = corners_;
      to[1] = corners_ + i - 1;
      to[2] = corners_ + i;
    }
    used_ += 3 * (n - 2);
    corners_ += n;
  }
  void add(const SDL_Vertex* v, int n);  // cut by the clips, and into pieces where the renderer needs them

  // ---- at once, on the software renderer
  // An upright box. `to` may run backwards: mirrored.
  void copy(SDL_Texture* pixelsOf, Rect part, const Bounds& to, SDL_Color tint, SDL_BlendMode mode);
  // A small turned picture without skew: smoother than triangles, which take the nearest pixel. False: not one.
  bool turn(SDL_Texture* pixelsOf, Rect part, Vec2 a, Vec2 b, Vec2 c, SDL_Color tint, SDL_BlendMode mode);
  void fill(const Bounds& b, SDL_Color c, SDL_BlendMode mode);

 private:
  static constexpr int kRoom = 60000;  // vertices

  void applyClip() {
    if (!SDL_RectEquals(&clips_.boxes.back().box, &applied_)) setClip();
  }
  void setClip();
  void push(const Shape& s) { push(s.data(), static_cast<int>(s.size())); }
  void pushPieces(const Shape& s);

  SDL_Renderer* const sdl_;
  bool software_ = false;
  int sent_ = 0;

  RefPtr<Texture> texture_;  // kept until the batch has gone
  SDL_Texture* bound_ = nullptr;
  SDL_BlendMode mode_ = SDL_BLENDMODE_BLEND;
  const std::unique_ptr<SDL_Vertex[]> vertices_{new SDL_Vertex[kRoom]};
  const std::unique_ptr<int[]> indices_{new int[3 * kRoom]};
  int corners_ = 0, used_ = 0;  // vertices and indices that wait

  Clips clips_;
  SDL_Rect applied_{0, 0, -1, -1};  // the clip that SDL knows of
  Shape shape_, spare_, piece_;
};

}  // namespace engine
