// Pictures from a server or a bad disk: what is decoded is as large as the game allows, and every pixel can be read.
#include <cstdlib>

#include "engine/gfx/pixels.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const engine::Pixels pixels = engine::decodePicture({reinterpret_cast<const char*>(data), size});
  if (!pixels) return 0;
  if (pixels->w < 1 || pixels->h < 1 || pixels->format->BytesPerPixel != 4) std::abort();
  engine::opaque(pixels.get());
  return 0;
}
