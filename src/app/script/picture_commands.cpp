// Commands that take pictures. Nothing else in a script draws.
#include <SDL_image.h>

#include <cmath>
#include <filesystem>
#include <memory>

#include "app/script/player.h"
#include "engine/app/stage.h"

namespace play {
namespace {

constexpr char kNotWritten[] = "the picture cannot be written";
using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

Surface owned(SDL_Surface* s) {
  return {s, SDL_FreeSurface};
}

Fault shot(Player& p, const Words& w) {
  return p.game().shot(p.outFile(w[0])) ? "" : kNotWritten;
}

// N frames spread evenly over the seconds, at half size, row by row.
Fault strip(Player& p, const Words& w) {
  constexpr int kMax = 36, kGap = 4;
  const int count = static_cast<int>(number(w, 1));
  if (count < 2 || count > kMax) return "a strip has 2 to 36 frames";
  const int columns = std::min(4, static_cast<int>(std::ceil(std::sqrt(count)))), rows = (count - 1) / columns + 1;
  const int width = static_cast<int>(engine::stage().design().w) / 2,
            height = static_cast<int>(engine::stage().design().h) / 2;
  const Surface sheet = owned(SDL_CreateRGBSurfaceWithFormat(
      0, columns * (width + kGap) - kGap, rows * (height + kGap) - kGap, 32, SDL_PIXELFORMAT_RGB888));
  const std::string file = p.outFile(w[0]), scratch = file + ".bmp";
  for (int i = 0; i < count; ++i) {
    if (i > 0) p.idle(number(w, 2) / (count - 1));
    const Surface frame = owned(p.game().shot(scratch) ? SDL_LoadBMP(scratch.c_str()) : nullptr);
    if (!frame || !sheet) return kNotWritten;
    const Surface alike = owned(SDL_ConvertSurface(frame.get(), sheet->format, 0));
    const SDL_Rect cell{i % columns * (width + kGap), i / columns * (height + kGap), width, height};
    SDL_SoftStretchLinear(alike.get(), nullptr, sheet.get(), &cell);
  }
  std::filesystem::remove(scratch);
  return IMG_SavePNG(sheet.get(), file.c_str()) == 0 ? "" : kNotWritten;
}

const Commands kPictureCommands{{"shot FILE", shot, Command::Looks}, {"strip FILE N SECONDS", strip, Command::Waits}};

}  // namespace
}  // namespace play
