// A picture that can be pressed.
#include "engine/widgets/widgets.h"

namespace engine {

ImageView* ImageView::create(std::string_view picture) {
  return make<ImageView>(picture);
}

bool ImageView::init(std::string_view picture) {
  setAnchor({0.5f, 0.5f});
  return Widget::init() && setPicture(picture);
}

// When the picture is not found, the former frame and size stay. For init the same false means
// failure.
bool ImageView::setPicture(std::string_view picture) {
  SpriteFrame* f = pictureFrame(picture);
  if (!f) return false;
  frame_ = f;
  setSize(f->size());
  return true;
}

void ImageView::draw(Renderer& r, const Affine& world, float alpha) {
  // The target is the current size, not the frame's, so a later setSize stretches the picture.
  drawFrame(r, frame_.get(), {0, 0, size().w, size().h}, world, alpha);
}

}  // namespace engine
