#include "engine/gfx/still.h"

#include <SDL_render.h>

#include "engine/gfx/pixels.h"

namespace engine {

RefPtr<Texture> takeStill(Renderer& r, Size size, const std::function<void()>& paint) {
  Pixels seen = emptyPixels(static_cast<int>(size.w), static_cast<int>(size.h));
  SDL_Texture* target =
      seen ? SDL_CreateTexture(r.sdl(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, seen->w, seen->h) : nullptr;
  if (!target) return nullptr;
  bool read = false;
  r.paintInto(target, size, [&] {
    SDL_SetRenderDrawColor(r.sdl(), 0, 0, 0, 255);
    SDL_RenderClear(r.sdl());
    paint();
    r.flush();
    read = SDL_RenderReadPixels(r.sdl(), nullptr, SDL_PIXELFORMAT_ARGB8888, seen->pixels, seen->pitch) == 0;
  });
  r.end();
  SDL_DestroyTexture(target);
  return read ? Texture::fromSurface("still", seen.release()) : nullptr;
}

}  // namespace engine
