// A picture waits in main memory, or in its file, until a device asks for it.
#include <SDL_render.h>

#include <array>
#include <cstdio>
#include <cstring>

#include "engine/core/log.h"
#include "engine/gfx/picture.h"
#include "engine/gfx/pixels.h"
#include "engine/io/files.h"

namespace engine {
namespace {

struct FileCloser {
  void operator()(std::FILE* f) const { std::fclose(f); }
};

// A complete PNG tells its size without being decoded, so that a game without a window need not read its pictures.
// {0, 0} for everything else.
Size sizeOfPngFile(const std::string& path) {
  constexpr std::string_view start = "\x89PNG\r\n\x1a\n", end = {"\0\0\0\0IEND\xae\x42\x60\x82", 12};
  std::array<unsigned char, 24> head;
  std::array<char, 12> tail;
  const std::unique_ptr<std::FILE, FileCloser> f(std::fopen(path.c_str(), "rb"));
  if (!f || std::fread(head.data(), 1, head.size(), f.get()) != head.size() ||
      std::memcmp(head.data(), start.data(), start.size()) != 0 || std::fseek(f.get(), -12, SEEK_END) != 0 ||
      std::fread(tail.data(), 1, tail.size(), f.get()) != tail.size() ||
      std::string_view(tail.data(), tail.size()) != end) {
    return {};
  }
  const auto number = [&](int at) {
    return static_cast<float>(head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3]);
  };
  return {number(16), number(20)};
}

Pixels readPicture(const std::string& path) {
  const auto bytes = files().read(path);
  return bytes ? decodePicture(*bytes) : nullptr;
}

}  // namespace

Texture::~Texture() {
  dropPixels();
}

RefPtr<Texture> Texture::fromSurface(std::string key, SDL_Surface* owned) {
  if (!owned) return nullptr;
  auto t = RefPtr<Texture>::adopt(new Texture);
  t->key_ = std::move(key);
  t->size_ = {static_cast<float>(owned->w), static_cast<float>(owned->h)};
  t->adopt(owned);
  return t;
}

RefPtr<Texture> Texture::fromFile(std::string key, std::string path) {
  const Size size = textures().device_ ? Size{} : sizeOfPngFile(path);
  if (size.w > 0 && size.h > 0) {
    auto t = RefPtr<Texture>::adopt(new Texture);
    t->key_ = std::move(key);
    t->file_ = std::move(path);
    t->size_ = size;
    return t;
  }
  auto t = fromSurface(std::move(key), readPicture(path).release());
  if (t) t->file_ = std::move(path);
  return t;
}

void Texture::adopt(SDL_Surface* s) const {
  surface_ = s;
  opaque_ = engine::opaque(s);
}

void Texture::dropPixels() {
  // A device that has gone took its textures with it.
  if (texture_ && device_ == textures().deviceNumber_) SDL_DestroyTexture(texture_);
  SDL_FreeSurface(surface_);
  texture_ = nullptr;
  surface_ = nullptr;
  bad_ = false;
}

SDL_Texture* Texture::sdl() const {
  const Textures& all = textures();
  if (device_ != all.deviceNumber_) {
    texture_ = nullptr;
    device_ = all.deviceNumber_;
  }
  if (texture_ && !stale_) return texture_;
  if (!all.device_ || bad_) return nullptr;
  if (!surface_) {
    if (Pixels p = readPicture(file_)) adopt(p.release());
    if (!surface_) {
      bad_ = true;
      logf("Picture \"%s\" cannot be read any more", key_.c_str());
      return nullptr;
    }
  }
  if (!texture_) {
    texture_ =
        SDL_CreateTexture(all.device_, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, surface_->w, surface_->h);
    if (!texture_) {
      bad_ = true;
      logf("Picture \"%s\": %s", key_.c_str(), SDL_GetError());
      return nullptr;
    }
    SDL_SetTextureScaleMode(texture_, SDL_ScaleModeLinear);
  }
  SDL_UpdateTexture(texture_, nullptr, surface_->pixels, surface_->pitch);
  stale_ = false;
  if (!file_.empty()) {
    SDL_FreeSurface(surface_);
    surface_ = nullptr;
  }
  return texture_;
}

}  // namespace engine
