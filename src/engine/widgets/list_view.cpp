// A scroll view that places its children one after the other.
#include <algorithm>

#include "engine/widgets/views.h"

namespace engine {

ListView* ListView::create(Size view, bool vertical) {
  return make<ListView>(view, vertical);
}

void ListView::add(Node* child) {
  ScrollView::add(child);
  relayout();
}

void ListView::removeAllChildren() {
  ScrollView::removeAllChildren();
  relayout();
}

void ListView::relayout() {
  if (!inner()) return;
  auto sizeOf = [](const Node& n) { return Size{n.size().w * n.scale().x, n.size().h * n.scale().y}; };
  const Size view = size();
  float length = 0;
  for (const auto& c : children()) length += (vertical() ? sizeOf(*c).h : sizeOf(*c).w) + gap_;
  // The loop counts a gap after the last child too, so one is taken off. An empty list would come
  // to -gap_, hence the limit at 0.
  length = std::max(0.0f, length - gap_);
  inner()->setSize(vertical() ? Size{view.w, length} : Size{length, view.h});
  // A column is filled from the top down, with y growing upward. Heights 30 and 20 with a gap of
  // 10 give length 60, and the children's lower edges lie at 30 and 0.
  float at = vertical() ? length : 0;
  for (const auto& c : children()) {
    const Size s = sizeOf(*c);
    if (vertical()) at -= s.h;
    const Vec2 corner = vertical() ? Vec2{(view.w - s.w) / 2, at} : Vec2{at, (view.h - s.h) / 2};
    // A position names the anchor point, so the anchor's share of the scaled size is added to the
    // corner.
    c->setPosition(corner + Vec2{c->anchor().x * s.w, c->anchor().y * s.h});
    at += vertical() ? -gap_ : s.w + gap_;
  }
}

}  // namespace engine
