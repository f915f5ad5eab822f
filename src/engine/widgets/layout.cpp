// A plain box: may be filled, clips what lies in it, and blocks or takes touches like any widget.
#include <array>

#include "engine/widgets/widgets.h"

namespace engine {

Layout* Layout::create() {
  return make<Layout>();
}

bool Layout::init() {
  return Widget::init();
}

void Layout::draw(Renderer& r, const Affine& world, float alpha) {
  if (fill_.a == 0 || alpha <= 0) return;
  const Size s = size();
  const Vertex a{{0, 0}, {}, fill_}, b{{s.w, 0}, {}, fill_}, c{{s.w, s.h}, {}, fill_}, d{{0, s.h}, {}, fill_};
  // Two triangles that share the diagonal from a to c. There is no texture, so the corners carry
  // the colour.
  r.triangles(nullptr, std::array{a, b, c, a, c, d}, world, alpha);
}

void Layout::visit(Renderer& r, const Affine& parent, float alpha) {
  if (!visible()) return;
  const Affine world = parent * transform();
  const Size s = size();
  // The clips must stand before the fill and the children are drawn, and the last one pushed is
  // popped first. Widget::visit is given parent, not world, or the view's own transform would
  // count twice.
  if (clip_) r.pushClip({0, 0, s.w, s.h}, world);
  if (circle_ > 0) r.pushClipCircle({s.w / 2, s.h / 2}, circle_, world);
  Widget::visit(r, parent, alpha);
  if (circle_ > 0) r.popClip();
  if (clip_) r.popClip();
}

bool Layout::reaches(Vec2 world) const {
  const Vec2 p = toLocal(world);
  const Size s = size();
  if (clip_ && !Rect{0, 0, s.w, s.h}.contains(p)) return false;
  const Vec2 d = p - Vec2{s.w / 2, s.h / 2};
  // The circle limits touches just as it limits drawing. With radius 50 in a box of 100 by 100,
  // the point (90, 90) is out: 40² + 40² is 3200, more than 2500.
  return circle_ <= 0 || d.x * d.x + d.y * d.y <= circle_ * circle_;
}

}  // namespace engine
