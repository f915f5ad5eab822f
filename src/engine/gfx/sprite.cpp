// A node that shows one frame.
#include <cmath>

#include "engine/gfx/picture.h"

namespace engine {

Sprite* Sprite::create() {
  return make<Sprite>();
}

Sprite* Sprite::create(std::string_view picture) {
  return create(pictureFrame(picture));
}

Sprite* Sprite::create(SpriteFrame* f) {
  Sprite* s = f ? create() : nullptr;
  if (s) s->setFrame(f);
  return s;
}

bool Sprite::init() {
  setAnchor({0.5f, 0.5f});
  return Node::init();
}

bool Sprite::setPicture(std::string_view picture) {
  SpriteFrame* f = pictureFrame(picture);
  setFrame(f);
  return f;
}

void Sprite::setFrame(SpriteFrame* f) {
  if (!f) return;
  frame_ = f;
  setSize(f->size());
}

void Sprite::draw(Renderer& r, const Affine& world, float alpha) {
  if (!frame_) return;
  const Color c = color();
  r.quad(*frame_->texture(), frame_->pixels(), {0, 0, size().w, size().h}, world,
         {c.r, c.g, c.b, static_cast<uint8_t>(alpha * 255 + 0.5f)});
}

}  // namespace engine
