#pragma once

// Pictures made for a test, and the pixels that the engine draws.
#include <SDL_image.h>

#include <functional>
#include <string>

#include "engine/gfx/pixels.h"
#include "engine/headless_fixture.h"

namespace engine {

constexpr uint32_t kRed = 0xffff0000, kGreen = 0xff00ff00, kBlue = 0xff0000ff, kWhite = 0xffffffff, kBlack = 0xff000000;

class DrawnTest : public HeadlessTest {
 protected:
  // `colour` answers ARGB for x and y from the upper left.
  void picture(const std::string& name, int w, int h, const std::function<uint32_t(int, int)>& colour) {
    const Pixels p = emptyPixels(w, h);
    for (int y = 0; y < h; ++y) {
      for (int x = 0; x < w; ++x) rowOf(p.get(), y)[x] = colour(x, y);
    }
    const std::string file = folder.path() + "made";
    if (name.ends_with(".jpg")) {
      ASSERT_EQ(IMG_SaveJPG(p.get(), file.c_str(), 95), 0);
    } else {
      ASSERT_EQ(IMG_SavePNG(p.get(), file.c_str()), 0);
    }
    put(name, *files().read(file));
  }
  // Red and green above blue and white.
  void quarters(const std::string& name, int w, int h) {
    picture(name, w, h,
            [=](int x, int y) { return y < h / 2 ? (x < w / 2 ? kRed : kGreen) : (x < w / 2 ? kBlue : kWhite); });
  }

  void shoot() {
    const std::string file = folder.path() + "shot.png";
    ASSERT_TRUE(h.shot(file));
    shot_ = decodePicture(*files().read(file));
    ASSERT_TRUE(shot_);
  }
  uint32_t at(float x, float y) const {  // design points
    return rowOf(shot_.get(), shot_->h - 1 - static_cast<int>(y))[static_cast<int>(x)];
  }
  Rect drawn() const {  // the box round everything that is not black
    int left = shot_->w, right = 0, top = shot_->h, bottom = 0;
    for (int y = 0; y < shot_->h; ++y) {
      for (int x = 0; x < shot_->w; ++x) {
        if ((rowOf(shot_.get(), y)[x] & 0xc0c0c0) == 0) continue;
        left = std::min(left, x), right = std::max(right, x + 1), top = std::min(top, y),
        bottom = std::max(bottom, y + 1);
      }
    }
    return {static_cast<float>(left), static_cast<float>(shot_->h - bottom), static_cast<float>(right - left),
            static_cast<float>(bottom - top)};
  }

 private:
  Pixels shot_;
};

}  // namespace engine
