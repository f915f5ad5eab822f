#include "engine/gfx/pixels.h"

#include <SDL_image.h>
#include <webp/decode.h>

#include <mutex>

namespace engine {
namespace {

constexpr int kMaxLength = 4096;  // a side, as every device takes it; pictures come from other people's servers too

struct Extent {
  int w = 0, h = 0;
};

int twoBytes(std::string_view b, size_t at) {
  return at + 1 < b.size() ? static_cast<unsigned char>(b[at]) << 8 | static_cast<unsigned char>(b[at + 1]) : 0;
}

// The decoder counts on through a chunk that tells gigabytes, though the file has ended.
bool chunksFit(std::string_view b) {
  constexpr size_t kFrame = 12;  // length, name and checksum
  for (size_t at = 8; at + 8 <= b.size();) {
    if (b.substr(at + 4, 4) == "IEND") return true;
    at += kFrame + (static_cast<size_t>(twoBytes(b, at)) << 16 | static_cast<size_t>(twoBytes(b, at + 2)));
  }
  return false;
}

Extent sizeOfPng(std::string_view b) {
  const bool huge = twoBytes(b, 16) > 0 || twoBytes(b, 20) > 0;
  return huge || !chunksFit(b) ? Extent{} : Extent{twoBytes(b, 18), twoBytes(b, 22)};
}

Extent sizeOfWebp(std::string_view b) {
  Extent e;
  return WebPGetInfo(reinterpret_cast<const uint8_t*>(b.data()), b.size(), &e.w, &e.h) ? e : Extent{};
}

// It stands in the first frame header. What decoders skip on the way there, as bytes between the segments, is refused:
// they must not find another header than this does.
Extent sizeOfJpeg(std::string_view b) {
  for (size_t at = 2; at < b.size();) {
    const int marker = twoBytes(b, at), length = twoBytes(b, at + 2);
    const bool bare = marker <= 0xff01 || (marker >= 0xffd0 && marker <= 0xffda);  // no segment, or the picture itself
    if (marker == 0xffff) {
      ++at;  // padding
    } else if (bare || length < 2) {
      break;
    } else if (marker >= 0xffc0 && marker <= 0xffcf && marker != 0xffc4 && marker != 0xffc8 && marker != 0xffcc) {
      return {twoBytes(b, at + 7), twoBytes(b, at + 5)};
    } else {
      at += 2 + static_cast<size_t>(length);
    }
  }
  return {};
}

struct Format {
  std::string_view start;
  size_t at;
  Extent (*size)(std::string_view);  // as the file tells it, before it is decoded; 0: it cannot be a picture
  SDL_Surface* (*read)(SDL_RWops*);
};
constexpr Format kFormats[] = {{"\x89PNG\r\n\x1a\n", 0, sizeOfPng, IMG_LoadPNG_RW},
                               {"WEBP", 8, sizeOfWebp, IMG_LoadWEBP_RW},
                               {"\xff\xd8\xff", 0, sizeOfJpeg, IMG_LoadJPG_RW}};

uint32_t neighboursColour(const uint32_t* const rows[3], int from, int to) {
  uint32_t r = 0, g = 0, b = 0, n = 0;
  for (int k = 0; k < 3; ++k) {
    for (int x = from; x <= to; ++x) {
      const uint32_t p = rows[k][x];
      if (p >> 24 == 0) continue;
      r += p >> 16 & 255, g += p >> 8 & 255, b += p & 255, ++n;
    }
  }
  return n ? (r / n) << 16 | (g / n) << 8 | b / n : 0;
}

// Transparent pixels get the colour of their visible neighbours, else soft edges darken when the picture is scaled.
void bleedEdges(SDL_Surface* s) {
  for (int y = 0; y < s->h; ++y) {
    uint32_t* row = rowOf(s, y);
    const uint32_t* const rows[] = {rowOf(s, y > 0 ? y - 1 : y), row, rowOf(s, y + 1 < s->h ? y + 1 : y)};
    const auto column = [&](int x) { return rows[0][x] | rows[1][x] | rows[2][x]; };
    uint32_t left = 0, middle = column(0);
    for (int x = 0; x < s->w; ++x) {
      const uint32_t right = x + 1 < s->w ? column(x + 1) : 0;
      if (row[x] >> 24 == 0 && (left | middle | right) >> 24 != 0) {
        row[x] = neighboursColour(rows, x > 0 ? x - 1 : x, x + 1 < s->w ? x + 1 : x);
      }
      left = middle;
      middle = right;
    }
  }
}

}  // namespace

Pixels emptyPixels(int w, int h) {
  return Pixels(SDL_CreateRGBSurfaceWithFormat(0, w, h, 32, SDL_PIXELFORMAT_ARGB8888));
}

bool opaque(const SDL_Surface* s) {
  uint32_t all = 0xff000000;
  for (int y = 0; y < s->h; ++y) {
    const uint32_t* row = rowOf(s, y);
    for (int x = 0; x < s->w; ++x) all &= row[x];
  }
  return all == 0xff000000;
}

Pixels decodePicture(std::string_view bytes) {
  static std::once_flag ready;  // the decoders are loaded by the first thread that needs them
  std::call_once(ready, [] { IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG | IMG_INIT_WEBP); });
  for (const Format& f : kFormats) {
    if (bytes.size() <= f.at || !bytes.substr(f.at).starts_with(f.start)) continue;
    const auto [w, h] = f.size(bytes);
    if (w < 1 || h < 1 || w > kMaxLength || h > kMaxLength) return nullptr;
    SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    if (!stream) return nullptr;
    Pixels raw(f.read(stream));
    SDL_RWclose(stream);
    if (!raw || raw->w <= 0 || raw->h <= 0) return nullptr;
    if (raw->format->format != SDL_PIXELFORMAT_ARGB8888) {
      raw.reset(SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_ARGB8888, 0));
    }
    if (raw && !opaque(raw.get())) bleedEdges(raw.get());
    return raw;
  }
  return nullptr;
}

}  // namespace engine
