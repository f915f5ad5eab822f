/*
 * Makes a bluish grey copy of a sprite frame: the texture's file is read and decoded again, the
 * frame's rectangle cut out, and the lightness of each pixel mapped onto a short scale of tones.
 * The copy becomes a texture of its own, remembered by a weak reference, so callers share it while
 * one of them holds it.
 */
#include "engine/gfx/grey.h"

#include <SDL_surface.h>

#include <map>

#include "engine/gfx/pixels.h"
#include "engine/io/files.h"

namespace engine {

namespace {
// What becomes of black, of a quarter of full light, and of white. Shadows stay shadows.
constexpr Color kTones[] = {{11, 18, 56}, {71, 76, 108}, {226, 228, 240}};

uint32_t grey(uint32_t argb) {
  // The weights add up to 256, so the shift brings white back to exactly 255.
  const uint32_t r = argb >> 16 & 255, g = argb >> 8 & 255, b = argb & 255, light = (r * 54 + g * 183 + b * 19) >> 8;
  const bool low = light < 64;
  const Color &from = kTones[low ? 0 : 1], &to = kTones[low ? 1 : 2];
  // Light 64 is part 0 of the upper stretch and gives the middle tone; 255 is part 191 of 191 and
  // gives the last.
  const uint32_t part = low ? light : light - 64, whole = low ? 64 : 191;
  const auto mix = [=](uint32_t a, uint32_t b) { return (a * (whole - part) + b * part) / whole; };
  return (argb & 0xff000000) | mix(from.r, to.r) << 16 | mix(from.g, to.g) << 8 | mix(from.b, to.b);
}
}  // namespace

RefPtr<SpriteFrame> greyed(const SpriteFrame& f) {
  static auto& known = *new std::map<std::string, Weak<SpriteFrame>>;
  if (!f.texture()) return nullptr;
  const std::string key = f.texture()->key() + "#" + f.name();
  if (SpriteFrame* g = known[key].get()) return g;
  const auto bytes = files().read(f.texture()->key());
  const Pixels all = bytes ? decodePicture(*bytes) : nullptr;
  const Rect cut = f.pixels();
  const int x = static_cast<int>(cut.x), y = static_cast<int>(cut.y);
  Pixels part = emptyPixels(static_cast<int>(cut.w), static_cast<int>(cut.h));
  // The file may have changed since the texture was loaded; a smaller picture would be read past
  // its end.
  if (!all || !part || x + part->w > all->w || y + part->h > all->h) return nullptr;
  for (int row = 0; row < part->h; ++row) {
    const uint32_t* from = rowOf(all.get(), y + row) + x;
    uint32_t* to = rowOf(part.get(), row);
    for (int i = 0; i < part->w; ++i) to[i] = grey(from[i]);
  }
  const RefPtr<Texture> t = Texture::fromSurface(key, part.release());
  const RefPtr<SpriteFrame> g = t ? SpriteFrame::create(t.get()) : nullptr;
  known[key] = g.get();
  return g;
}

}  // namespace engine
