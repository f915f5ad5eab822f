// Progress from left to right: a picture that is shown up to the percentage, its rounded tip always whole.
#include <algorithm>
#include <cmath>

#include "engine/widgets/widgets.h"

namespace engine {

LoadingBar* LoadingBar::create(std::string_view picture) {
  return make<LoadingBar>(picture);
}

bool LoadingBar::init(std::string_view picture) {
  if (!Widget::init()) return false;
  setAnchor({0.5f, 0.5f});
  if (!picture.empty()) frame_ = pictureFrame(picture);
  if (frame_) setSize(frame_->size());
  return true;
}

void LoadingBar::setPercent(float p) {
  percent_ = std::isnan(p) ? 0 : std::clamp(p, 0.0f, 100.0f);
}

void LoadingBar::draw(Renderer& r, const Affine& world, float alpha) {
  if (!frame_ || percent_ <= 0) return;
  const Rect all = frame_->pixels();
  const Size s = size();
  // The tip is cut from the right end of the picture and the body from the left. A picture of 100
  // by 20 at 50 percent shows a body of 40 and a tip of 10. Once the shown width is less than the
  // height, they share it equally: 10 points give 5 and 5.
  const float shown = percent_ / 100, tip = std::min(shown * all.w, all.h) / 2, body = shown * all.w - tip;
  // Cuts are measured in pixels of the picture, and this brings them to the node's width. The
  // lower limit avoids a division by zero.
  const float scale = s.w / std::max(all.w, 1.0f);
  auto part = [&](float from, float width, float at) {
    if (width <= 0) return;
    const Rect cut{all.x + from, all.y, width, all.h};
    drawPart(r, *frame_->texture(), cut, {at * scale, 0, width * scale, s.h}, world, alpha, !bright());
  };
  part(0, body, 0);
  part(all.w - tip, tip, body);
}

}  // namespace engine
