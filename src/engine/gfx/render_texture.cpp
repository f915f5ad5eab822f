// A picture that nodes are painted onto, such as a cover that is rubbed away. Painting multiplies colours by alpha,
// pictures want them plain: so the result is read back and divided again. That also lets it outlive the device.
#include <SDL_render.h>

#include <cmath>
#include <cstring>

#include "engine/gfx/draw.h"

namespace engine {
namespace {

struct FreeTexture {
  void operator()(SDL_Texture* t) const { SDL_DestroyTexture(t); }
};

// Alpha 128 with a stored 64 gives (64 * 255 + 64) / 128 = 128, the plain colour. Adding a / 2
// rounds to the nearest value, and the limit keeps a channel that came out above its alpha from
// spilling into the next one. Alpha 0 must not reach the division.
void dividePixels(SDL_Surface* to, const SDL_Surface* from) {
  for (int y = 0; y < from->h; ++y) {
    const uint32_t* in = rowOf(from, y);
    uint32_t* out = rowOf(to, y);
    for (int x = 0; x < from->w; ++x) {
      const uint32_t p = in[x], a = p >> 24;
      const auto plain = [a](uint32_t c) { return std::min<uint32_t>(255, (c * 255 + a / 2) / a); };
      out[x] =
          a == 0 || a == 255 ? p : a << 24 | plain(p >> 16 & 255) << 16 | plain(p >> 8 & 255) << 8 | plain(p & 255);
    }
  }
}

}  // namespace

RenderTexture* RenderTexture::create(int w, int h) {
  return make<RenderTexture>(w, h);
}

// painted_ keeps the colours multiplied, ready to be painted on again; picture_ holds the divided
// copy that is shown.
bool RenderTexture::init(int w, int h) {
  if (w <= 0 || h <= 0 || !Node::init()) return false;
  painted_ = emptyPixels(w, h);
  picture_ = Texture::fromSurface("painted", emptyPixels(w, h).release());
  setAnchor({0.5f, 0.5f});
  setSize({static_cast<float>(w), static_cast<float>(h)});
  return painted_ && picture_;
}

// Only notes the node and its place at this moment; the painting waits for the next draw with a
// renderer. One node can thus be queued at several places.
void RenderTexture::draw(Node* n) {
  if (n) waiting_.push_back({n, n->transform()});
}

void RenderTexture::paint(Renderer& r) {
  SDL_Surface* p = painted_.get();
  const std::unique_ptr<SDL_Texture, FreeTexture> target(
      SDL_CreateTexture(r.sdl(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, p->w, p->h));
  // The strokes are still waiting, so the next draw tries again.
  if (!target) return;
  // A new target has no defined content, so the earlier painting is put back first.
  SDL_UpdateTexture(target.get(), nullptr, p->pixels, p->pitch);
  r.paintInto(target.get(), {static_cast<float>(p->w), static_cast<float>(p->h)}, [&] {
    for (const Stroke& s : std::exchange(waiting_, {})) {
      // The inverse cancels the transform that the node has by now, which leaves the place noted
      // when it was queued.
      s.node->visit(r, s.place * s.node->transform().inverse(), 1);
    }
    // The batch must reach the target before it is read, and the reading must happen in here,
    // while the target is still set.
    r.flush();
    SDL_RenderReadPixels(r.sdl(), nullptr, SDL_PIXELFORMAT_ARGB8888, p->pixels, p->pitch);
  });
  dividePixels(picture_->surface(), p);
  picture_->repainted();
}

void RenderTexture::draw(Renderer& r, const Affine& world, float alpha) {
  if (!waiting_.empty()) paint(r);
  const Size s = picture_->size();
  Color ink = color();
  ink.a = static_cast<uint8_t>(std::lround(std::min(alpha, 1.0f) * 255));
  r.quad(*picture_, {0, 0, s.w, s.h}, {0, 0, size().w, size().h}, world, ink);
}

}  // namespace engine
