// A box and the mark that a click puts into it.
#include "engine/widgets/widgets.h"

namespace engine {

CheckBox* CheckBox::create(std::string_view box, std::string_view mark) {
  return make<CheckBox>(box, mark);
}

bool CheckBox::init(std::string_view box, std::string_view mark) {
  if (!Widget::init()) return false;
  setAnchor({0.5f, 0.5f});
  setTouchable(true);
  if (!box.empty()) box_ = pictureFrame(box);
  if (!mark.empty()) mark_ = pictureFrame(mark);
  // The box decides the size, and the mark does so when there is no box. With neither, init still
  // succeeds and the size stays as it was.
  if (box_ || mark_) setSize((box_ ? box_ : mark_)->size());
  return true;
}

void CheckBox::draw(Renderer& r, const Affine& world, float alpha) {
  const Size s = size();
  // The box comes first so that the mark lies on top of it. Both are centred: a mark 20 wide in a
  // box 30 wide starts at 5.
  for (SpriteFrame* f : {box_.get(), selected_ ? mark_.get() : nullptr}) {
    if (!f) continue;
    const Size p = f->size();
    drawFrame(r, f, {(s.w - p.w) / 2, (s.h - p.h) / 2, p.w, p.h}, world, alpha);
  }
}

void CheckBox::clicked() {
  selected_ = !selected_;
  // The state has flipped before the call, so the handler gets the new one. It runs from a copy
  // and may replace onSelect_ meanwhile.
  if (auto f = onSelect_) f(this, selected_);
}

}  // namespace engine
