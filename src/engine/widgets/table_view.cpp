// A long list of equal rows, of which only those in sight exist.
#include <algorithm>
#include <cmath>

#include "engine/widgets/views.h"

namespace engine {

TableCell* TableCell::create() {
  return make<TableCell>();
}

TableView* TableView::create(Size view, TableSource source) {
  return make<TableView>(view, std::move(source));
}

bool TableView::init(Size view, TableSource source) {
  source_ = std::move(source);
  return ScrollView::init(view, true);
}

void TableView::reload() {
  rows_ = source_.count ? std::max(0, source_.count()) : 0;
  cell_ = source_.cellSize ? source_.cellSize() : Size{};
  // Without a height there are no rows. This also keeps scrolled and clicked from dividing by
  // zero.
  if (cell_.h <= 0) rows_ = 0;
  // The cells in sight are kept for dequeue before their parent lets them go.
  spare_.insert(spare_.end(), shown_.begin(), shown_.end());
  shown_.clear();
  removeAllChildren();
  const float height = cell_.h * static_cast<float>(rows_);
  inner()->setSize({size().w, height});
  // Puts the top of the content at the top of the view, and so needs the new height.
  inner()->setPosition({0, size().h - height});
  scroll(0, 0, false);  // ends a run-out
  // The call above reaches scrolled only if the place has changed, but the rows are needed either
  // way.
  scrolled();
}

TableCell* TableView::cellAt(int row) const {
  // The tag holds the row number that show gave the cell. A cell whose tag is changed is no longer
  // found.
  for (const auto& c : shown_)
    if (c->tag() == row) return c.get();
  return nullptr;
}

TableCell* TableView::dequeue() {
  if (spare_.empty()) return nullptr;
  const RefPtr<TableCell> c = spare_.back();
  spare_.pop_back();
  c->retain();
  c->autorelease();  // the caller may let it go
  return c.get();
}

void TableView::scrolled() {
  if (rows_ == 0) return;
  // In a view of 300 with 20 rows of 50, content at -575 has 125 points above the view. Then first
  // is 2 and end is 9, so rows 2 to 8 exist.
  const float above = inner()->position().y + inner()->size().h - size().h;  // points scrolled out at the top
  const int first = std::max(0, static_cast<int>(std::floor(above / cell_.h)));
  const int end = std::min(rows_, static_cast<int>(std::ceil((above + size().h) / cell_.h)));
  // Goes backwards because erasing moves the later cells up. Cells out of sight are put aside
  // before new rows are asked for, so the source can dequeue them at once.
  for (size_t i = shown_.size(); i-- > 0;) {
    const RefPtr<TableCell> c = shown_[i];
    if (c->tag() >= first && c->tag() < end) continue;
    shown_.erase(shown_.begin() + static_cast<ptrdiff_t>(i));
    c->removeFromParent();
    spare_.push_back(c);
  }
  for (int row = first; row < end; ++row)
    if (!cellAt(row)) show(row);
  // A source that makes every cell anew leaves the old ones here.
  if (spare_.size() > shown_.size()) spare_.erase(spare_.begin(), spare_.end() - static_cast<ptrdiff_t>(shown_.size()));
}

void TableView::show(int row) {
  RefPtr<TableCell> c = source_.cell ? source_.cell(this, row) : nullptr;
  // A source that gives no cell gets an empty one, so the row is not asked for again while it
  // stays in sight.
  if (!c) c = TableCell::create();
  if (!c) return;
  c->setTag(row);
  c->setSize(cell_);
  // Row 0 lies at the top: with a content height of 1000 and rows of 50 its lower edge is at 950.
  c->setPosition({0, inner()->size().h - cell_.h * static_cast<float>(row + 1)});
  shown_.push_back(c);
  add(c.get());
}

void TableView::touchEnded(const TouchInfo& t) {
  // Stored before the base class handles the touch, because clicked reads it.
  tap_ = t.pos;
  ScrollView::touchEnded(t);
}

void TableView::clicked() {
  if (!source_.touched || rows_ == 0) return;
  // Measured from the top of the content: at a height of 1000, a tap at 880 is 120 down and hits
  // row 2 of 50 points each. A tap below the last row finds no cell and is not reported.
  const float down = inner()->size().h - inner()->toLocal(tap_).y;
  if (TableCell* c = cellAt(static_cast<int>(std::floor(down / cell_.h))))
    source_.touched(RefPtr<TableCell>(c).get(), tap_);
}

}  // namespace engine
