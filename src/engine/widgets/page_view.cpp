// Pages that turn one by one, by a swipe or by the game.
#include <algorithm>
#include <cmath>

#include "engine/widgets/views.h"

namespace engine {

// Holds the pages, in their order.
class PageView::Strip : public Node {
 public:
  void insert(Node* page, int index) {
    // The new page is added at the end and then rotated into its place, which keeps the order of
    // the others. The index must lie between 0 and the former count.
    addOwn(page);
    auto& all = ownChildren();
    std::rotate(all.begin() + index, all.end() - 1, all.end());
  }
};

PageView* PageView::create(Size view) {
  return make<PageView>(view);
}

bool PageView::init(Size view) {
  if (!Layout::init()) return false;
  setClip(true);
  setTouchable(true);
  strip_ = makeOwned<Strip>();
  if (!strip_) return false;
  addOwn(strip_.get());
  setSize(view);
  return true;
}

const std::vector<RefPtr<Node>>& PageView::children() const {
  return strip_ ? strip_->children() : Layout::children();
}

// An index out of range gives null, and scrollTo, jumpTo and removePage use that as their range
// check.
Node* PageView::page(int index) const {
  return index >= 0 && index < pageCount() ? children()[static_cast<size_t>(index)].get() : nullptr;
}

void PageView::setSize(Size s) {
  const float wider = s.w - size().w;
  Layout::setSize(s);
  // Base classes may set a size before init has made the strip.
  if (!strip_) return;
  strip_->setSize(s);
  // Pages keep their own offset inside their slot, so only the slot's move is added. If the view
  // grows from 300 to 320, page 2 moves by 40.
  for (int i = 0; i < pageCount(); ++i) page(i)->setX(page(i)->position().x + wider * static_cast<float>(i));
  strip_->setX(placeOf(current_));
  glide_.stop();
}

// The page on show has another number now; nothing moves before the player's eyes.
void PageView::shift(int pages) {
  // The strip, the pull and the glide move by the same distance. If one were left out, the content
  // would jump at the next touch or the next frame.
  const float way = placeOf(pages);
  current_ += pages;
  strip_->setX(strip_->position().x + way);
  pull_.shift(way);
  glide_.shift(way);
}

void PageView::insertPage(Node* page, int index) {
  if (!page || page->parent() == strip_.get()) return;
  index = std::clamp(index, 0, pageCount());
  const bool first = pageCount() == 0;
  strip_->insert(page, index);
  // The x that the page came with becomes its offset within the slot. removePage gives it back.
  page->setX(page->position().x - placeOf(index));
  for (int i = index + 1; i < pageCount(); ++i) this->page(i)->setX(this->page(i)->position().x + size().w);
  if (first) return;
  // told_ is the page last reported to the game. It moves along with its page, or the insertion
  // would be reported as a turn.
  if (told_ >= index) ++told_;
  if (current_ >= index) shift(1);
}

void PageView::removePage(int index) {
  // Holds the page, since leaving the parent may drop the last other reference and its position is
  // still to be set.
  const RefPtr<Node> gone = page(index);
  if (!gone) return;
  gone->removeFromParent();
  gone->setX(gone->position().x + placeOf(index));
  for (int i = index; i < pageCount(); ++i) page(i)->setX(page(i)->position().x - size().w);
  const bool resting = told_ == current_;
  if (index < told_)
    --told_;
  else if (index == told_)
    told_ = -1;
  // The count is already the new one. With pages 0 to 2 and the last on show, removing it leaves a
  // count of 2, equal to current_, so page 1 takes over.
  if (index < current_ || (index == current_ && current_ > 0 && current_ == pageCount())) shift(-1);
  if (resting) told_ = current_;
}

void PageView::removeAllPages() {
  if (!strip_) return;
  strip_->removeAllChildren();
  current_ = told_ = 0;
  pull_.letGo();
  glide_.stop();
  strip_->setX(0);
}

void PageView::scrollTo(int index) {
  if (!page(index) || index == current_ || pull_.on()) return;
  // The new number holds at once, but onTurned_ is told by update when the glide has arrived.
  current_ = index;
  glide_.start(strip_->position().x, placeOf(index), kTurn, true);
}

void PageView::jumpTo(int index) {
  if (!page(index)) return;
  if (pull_.on()) return shift(index - current_);  // the touch goes on with the same picture under it
  current_ = index;
  glide_.stop();
  strip_->setX(placeOf(index));
}

void PageView::update(float dt) {
  // While the touch holds the strip, its speed is measured here. Nothing glides and no turn is
  // reported.
  if (pull_.on()) return pull_.frame(strip_->position().x);
  if (glide_.on()) strip_->setX(glide_.step(dt));
  if (glide_.on() || told_ == current_ || pageCount() == 0) return;
  // Set before the call, so that a handler which turns the page again gets a report of its own
  // later. The call comes last and uses a copy, so the handler may replace itself.
  told_ = current_;
  if (const auto tell = onTurned_) tell(this);
}

bool PageView::takesOver(const TouchInfo& t) {
  if (!touchable() || !enabled() || pageCount() < 2) return false;
  if (!pull_.takes(t.id, toLocal(t.pos).x - toLocal(t.start).x, strip_->position().x)) return false;
  glide_.stop();
  Layout::touchCancelled(t);  // no longer a press on the view itself
  return true;
}

void PageView::touchMoved(const TouchInfo& t) {
  if (!pull_.by(t.id)) return Layout::touchMoved(t);
  const float wanted = pull_.place(toLocal(t.pos).x - toLocal(t.start).x);
  // The last page stands at the low limit and the first at 0. Beyond them the strip follows the
  // touch less and less.
  strip_->setX(softLimit(wanted, placeOf(pageCount() - 1), 0, size().w));
}

void PageView::letGo(bool turn) {
  const float way = strip_->position().x - placeOf(current_), speed = pull_.speed();
  const float enough = threshold_ > 0 ? threshold_ : size().w / 2;
  // A flick counts only if it leads away from the resting place, so a quick move back does not
  // turn the page. In a view 300 wide without a threshold, a pull of -160 turns to the next page,
  // while one of -40 needs a speed of at least 8 to the left.
  const bool flick = std::abs(speed) >= kFlick && speed * way > 0;
  pull_.letGo();
  if (turn && (flick || std::abs(way) >= enough))
    current_ = std::clamp(current_ + (way < 0 ? 1 : -1), 0, pageCount() - 1);
  glide_.start(strip_->position().x, placeOf(current_), kTurn, true);
}

void PageView::touchEnded(const TouchInfo& t) {
  pull_.by(t.id) ? letGo(true) : Layout::touchEnded(t);
}

void PageView::touchCancelled(const TouchInfo& t) {
  // A cancelled touch turns no page: the strip glides back to current_.
  pull_.by(t.id) ? letGo(false) : Layout::touchCancelled(t);
}

void PageView::enter() {
  Layout::enter();
  startUpdate();
}

void PageView::exit() {
  // A pull left on would keep scrollTo and the glide in update from working when the view is
  // entered again.
  if (pull_.on()) letGo(false);
  Layout::exit();
}

}  // namespace engine
