#pragma once

// Decoded pictures in main memory: 32 bits a pixel, colour not multiplied by alpha.
#include <SDL_surface.h>

#include <memory>
#include <string_view>

#include "engine/core/types.h"

namespace engine {

struct FreeSurface {
  void operator()(SDL_Surface* s) const { SDL_FreeSurface(s); }
};
using Pixels = std::unique_ptr<SDL_Surface, FreeSurface>;

Pixels emptyPixels(int w, int h);  // transparent; null when there is no memory for it
// PNG, WebP or JPEG, told apart by content. Null: another format, broken or too large. Any thread.
Pixels decodePicture(std::string_view bytes);
bool opaque(const SDL_Surface* s);  // no transparent pixel at all
inline uint32_t* rowOf(SDL_Surface* s, int y) {
  return reinterpret_cast<uint32_t*>(static_cast<uint8_t*>(s->pixels) + static_cast<ptrdiff_t>(y) * s->pitch);
}
inline const uint32_t* rowOf(const SDL_Surface* s, int y) {
  return reinterpret_cast<const uint32_t*>(static_cast<const uint8_t*>(s->pixels) +
                                           static_cast<ptrdiff_t>(y) * s->pitch);
}

}  // namespace engine
