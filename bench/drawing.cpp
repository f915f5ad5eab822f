// What the scene graph costs: 5,000 moving sprites drawn by it, against the same picture drawn as one bare batch of
// triangles on the same renderer. 1 means that it costs nothing.
#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <vector>

#include "engine/app/loop.h"
#include "engine/app/stage.h"
#include "engine/gfx/picture.h"
#include "engine/gfx/pixels.h"
#include "engine/gfx/renderer.h"

using namespace engine;

namespace {

constexpr int kSprites = 5000, kFrames = 12, kRounds = 15;
constexpr float kSide = 48;
constexpr Size kScreen{1334, 750};

struct Empty : App {
  bool launch() override { return stage().run(Scene::create()); }
};

Vec2 placeOf(int sprite, int frame) {
  const auto s = static_cast<float>(sprite), f = static_cast<float>(frame);
  return {std::fmod(s * 97 + f * 3, kScreen.w - kSide) + kSide / 2,
          std::fmod(s * 61 + f * 2, kScreen.h - kSide) + kSide / 2};
}

RefPtr<Texture> disc() {
  constexpr int side = static_cast<int>(kSide);
  Pixels p = emptyPixels(side, side);
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      const float edge = std::clamp(kSide / 2 - std::hypot(x - kSide / 2 + 0.5f, y - kSide / 2 + 0.5f), 0.0f, 1.0f);
      rowOf(p.get(), y)[x] = static_cast<uint32_t>(edge * 255) << 24 | 0xffc833;
    }
  }
  return Texture::fromSurface("disc", p.release());
}

class Bare {
 public:
  explicit Bare(SDL_Texture* t) : texture_(t) {
    SDL_SetTextureBlendMode(t, SDL_BLENDMODE_BLEND);
    for (int i = 0; i < kSprites; ++i) {
      for (const int corner : {0, 1, 2, 0, 2, 3}) indices_.push_back(4 * i + corner);
    }
    vertices_.resize(4 * kSprites);
  }
  void draw(SDL_Renderer* r, int frame) {
    SDL_SetRenderDrawColor(r, 0, 0, 0, 255);
    SDL_RenderClear(r);
    for (int i = 0; i < kSprites; ++i) {
      const Vec2 p = placeOf(i, frame);
      const float x = p.x - kSide / 2, y = kScreen.h - p.y - kSide / 2;
      const SDL_Color white{255, 255, 255, 255};
      vertices_[4 * i] = {{x, y}, white, {0, 0}};
      vertices_[4 * i + 1] = {{x + kSide, y}, white, {1, 0}};
      vertices_[4 * i + 2] = {{x + kSide, y + kSide}, white, {1, 1}};
      vertices_[4 * i + 3] = {{x, y + kSide}, white, {0, 1}};
    }
    SDL_RenderGeometry(r, texture_, vertices_.data(), 4 * kSprites, indices_.data(), 6 * kSprites);
  }

 private:
  SDL_Texture* texture_;
  std::vector<SDL_Vertex> vertices_;
  std::vector<int> indices_;
};

// Of this program on all processors, so that other programs do not count, but those threads do that draw for a screen
// without a graphics card.
double processorTime() {
  timespec t{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &t);
  return static_cast<double>(t.tv_sec) + static_cast<double>(t.tv_nsec) * 1e-9;
}

template <class F>
double seconds(F&& frame) {
  const double start = processorTime();
  for (int i = 0; i < kFrames; ++i) frame(i);
  return processorTime() - start;
}

void compare(SDL_Renderer* device, bool window) {
  Renderer renderer(device);
  Empty app;
  AppConfig config;
  config.window = kScreen;
  config.writable = "/tmp/quillora-bench";
  Loop loop(app, config, true);
  if (!loop.launch()) return;
  const RefPtr<Texture> picture = disc();
  std::vector<Sprite*> sprites;
  for (int i = 0; i < kSprites; ++i) {
    sprites.push_back(Sprite::create(SpriteFrame::create(picture.get())));
    stage().running()->add(sprites.back());
  }
  Bare bare(picture->sdl());
  const auto show = [&] {
    const SDL_Rect corner{0, 0, 1, 1};
    uint32_t pixel = 0;
    SDL_RenderReadPixels(device, &corner, SDL_PIXELFORMAT_ARGB8888, &pixel, sizeof pixel);  // waits for the picture
    if (window) SDL_RenderPresent(device);
  };
  double ours = 1e9, theirs = 1e9;  // the best round each
  for (int round = 0; round < kRounds; ++round) {
    theirs = std::min(theirs, seconds([&](int frame) {
                        bare.draw(device, frame);
                        show();
                      }));
    ours = std::min(ours, seconds([&](int frame) {
                      for (int i = 0; i < kSprites; ++i) sprites[i]->setPosition(placeOf(i, frame));
                      loop.draw(renderer);
                      show();
                    }));
  }
  SDL_RendererInfo info{};
  SDL_GetRendererInfo(device, &info);
  std::printf("%-9s %d sprites: %6.2f ms a frame, bare %6.2f ms, ratio %.2f, %d batches\n", info.name, kSprites,
              ours / kFrames * 1000, theirs / kFrames * 1000, theirs / ours, renderer.batches());
}

}  // namespace

int main() {
  if (SDL_Surface* s = SDL_CreateRGBSurfaceWithFormat(0, static_cast<int>(kScreen.w), static_cast<int>(kScreen.h), 32,
                                                      SDL_PIXELFORMAT_ARGB8888)) {
    SDL_Renderer* device = SDL_CreateSoftwareRenderer(s);
    if (device) compare(device, false);
    SDL_DestroyRenderer(device);
    SDL_FreeSurface(s);
  }
  if (SDL_Init(SDL_INIT_VIDEO) != 0) return 0;  // no screen here
  SDL_Window* window = SDL_CreateWindow("", 0, 0, static_cast<int>(kScreen.w), static_cast<int>(kScreen.h), 0);
  SDL_Renderer* device = window ? SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED) : nullptr;
  if (device) compare(device, true);
  SDL_Quit();
}
