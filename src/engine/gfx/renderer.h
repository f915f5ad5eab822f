#pragma once

// Draws textured triangles in batches. Only the engine's own nodes talk to it.
#include <functional>
#include <memory>
#include <span>

#include "engine/core/types.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace engine {

class Texture;

// x' = a x + c y + tx, y' = b x + d y + ty
struct Affine {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  Affine operator*(const Affine& inner) const {  // inner first
    return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
  }
  Affine inverse() const;  // of a flat one (scale 0): all points land on the origin
  bool upright() const { return b == 0 && c == 0; }
};

enum class Blend { Alpha, Add, Erase };

struct Vertex {
  Vec2 at;    // local points
  Vec2 uv{};  // 0..1, v downward as in the picture
  Color color{};
};

class Renderer {
 public:
  explicit Renderer(SDL_Renderer* to);
  ~Renderer();
  Renderer(const Renderer&) = delete;
  Renderer& operator=(const Renderer&) = delete;

  // A frame: the design area is scaled uniformly into the output and letterboxed.
  void begin(Size design, Size output);
  void end();    // sends what is left of the batch; the caller presents
  void flush();  // sends the batch now, for those who read pixels back

  // `pixels` is the part of the texture (y downward), `box` where it lands in local points.
  void quad(const Texture& t, Rect pixels, Rect box, const Affine& world, Color tint, Blend blend = Blend::Alpha);
  // Triangles, three vertices each; a null texture draws plain colour. A box of one colour is quickest as the corners
  // 0 1 2 0 2 3.
  void triangles(const Texture* t, std::span<const Vertex> v, const Affine& world, float alpha,
                 Blend blend = Blend::Alpha);

  // Clips intersect with those already there.
  void pushClip(Rect box, const Affine& world);
  void pushClipCircle(Vec2 centre, float radius, const Affine& world);
  void popClip();

  // For glyphs, which must be sharp: pixels of the output per local point, and the whole pixel nearest to a local
  // point (the point itself where the node is turned).
  float density(const Affine& world) const;
  Vec2 snap(Vec2 local, const Affine& world) const;

  // `paint` draws into the target instead, whose lower left corner is the origin; one point is one pixel.
  void paintInto(SDL_Texture* target, Size size, const std::function<void()>& paint);

  SDL_Renderer* sdl() const { return sdl_; }
  int batches() const { return batches_; }  // sent in this frame; for the bench

 private:
  struct State;
  SDL_Renderer* sdl_ = nullptr;
  std::unique_ptr<State> state_;
  int batches_ = 0;
};

}  // namespace engine
