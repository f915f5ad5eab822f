// What all widgets share: who may press them, and which touches their handlers hear.
#include <algorithm>
#include <cmath>

#include "engine/core/event.h"
#include "engine/widgets/widgets.h"

namespace engine {

namespace {
constexpr float kDim = 0.62f;  // brightness of a widget that is switched dark
}

void Widget::onTouch(std::function<void(Widget*, Touch)> f) {
  if (f) touchable_ = true;
  onTouch_ = std::move(f);
}

void Widget::onClick(std::function<void(Widget*)> f) {
  if (f) touchable_ = true;
  onClick_ = std::move(f);
}

void Widget::setTouchable(bool on) {
  touchable_ = on;
}
void Widget::setEnabled(bool on) {
  enabled_ = on;
}
void Widget::setBright(bool on) {
  bright_ = on;
}
void Widget::setHighlighted(bool on) {
  highlighted_ = on;
}

bool Widget::hit(Vec2 world) const {
  return Rect{0, 0, size().w, size().h}.contains(toLocal(world));
}

void Widget::press(bool inside) {
  if (inside == inside_) return;
  inside_ = inside;
  pressed(inside);
}

// The handler may replace itself or remove the widget.
void Widget::tell(Touch t) {
  if (!enabled_ || !onTouch_) return;
  auto f = onTouch_;
  f(this, t);
}

bool Widget::touchBegan(const TouchInfo& t) {
  if (!touchable_) return false;
  if (!enabled_ || held_) return true;
  held_ = true;
  touchId_ = t.id;
  press(true);
  tell(Touch::Began);
  return true;
}

void Widget::touchMoved(const TouchInfo& t) {
  if (!held_ || t.id != touchId_) return;
  press(hit(t.pos));
  tell(Touch::Moved);
}

void Widget::touchEnded(const TouchInfo& t) {
  if (!held_ || t.id != touchId_) return;
  if (!hit(t.pos)) return touchCancelled(t);
  RefPtr<Widget> alive(this);
  held_ = false;
  press(false);
  if (!enabled_) return;
  raise(kReleased);
  tell(Touch::Ended);
  clicked();
  if (auto f = onClick_) f(this);
  if (onClick_ || onTouch_) raise(kClicked);
}

void Widget::touchCancelled(const TouchInfo& t) {
  if (!held_ || t.id != touchId_) return;
  held_ = false;
  press(false);
  tell(Touch::Cancelled);
}

void Widget::exit() {
  held_ = false;
  press(false);
  Node::exit();
}

void Widget::drawFrame(Renderer& r, SpriteFrame* f, Rect box, const Affine& world, float alpha) {
  if (f && f->texture()) drawPart(r, *f->texture(), f->pixels(), box, world, alpha, !bright_);
}

void Widget::drawPart(Renderer& r, const Texture& t, Rect pixels, Rect box, const Affine& world, float alpha,
                      bool dark) {
  auto channel = [&](uint8_t c) { return static_cast<uint8_t>(std::lround(dark ? c * kDim : c)); };
  const Color c = color();
  r.quad(t, pixels, box, world,
         {channel(c.r), channel(c.g), channel(c.b), static_cast<uint8_t>(std::lround(255 * alpha))});
}

}  // namespace engine
