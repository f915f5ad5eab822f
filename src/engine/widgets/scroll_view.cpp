// A window onto an inner container that the touch moves along one axis.
#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/widgets/views.h"

namespace engine {

namespace {
constexpr float kNearlyThere = 30;  // points left to run

// The content of a column: when it grows while its top is in sight, it grows downward.
class Column : public Node {
 public:
  void setSize(Size s) override {
    // Must run before the size changes, since it compares the old top edge with the view's. In a
    // view of 300, a column of 500 at -200 that grows to 600 moves to -300, and its top stays in
    // sight.
    if (parent() && position().y + size().h == parent()->size().h) setY(parent()->size().h - s.h);
    Node::setSize(s);
  }
};
}  // namespace

ScrollView* ScrollView::create(Size view, bool vertical) {
  return make<ScrollView>(view, vertical);
}

bool ScrollView::init(Size view, bool vertical) {
  if (!Layout::init()) return false;
  vertical_ = vertical;
  setClip(true);
  setTouchable(true);
  inner_ = vertical ? RefPtr<Node>(makeOwned<Column>()) : makeOwned<Node>();
  RefPtr<Node> front = makeOwned<Node>();
  if (!inner_ || !front) return false;
  addOwn(inner_.get());
  // Comes after inner_ is in place, so that setSize can pass the view's size on to it.
  setSize(view);
  // Any touch in sight stops the run-out. Whoever catches a list in full run means the list, not what passes by.
  addOwn(front.get());
  front->setZ(1);
  TouchListener stop;
  stop.began = [this](const TouchInfo& t) {
    // Content that is beyond its limits is not stopped, or it would stay there. Views with pages
    // also finish their turn.
    const bool stops = page_ <= 0 && reaches(t.pos) && limits().hold(place());
    // Has to be read before the glide is stopped. takesOver uses it up and then pulls without
    // waiting for the slack.
    caught_ = stops && glide_.on() && std::abs(glide_.target() - place()) > kNearlyThere;
    if (stops) glide_.stop();
    return false;
  };
  stop.swallow = false;
  front->listenTouch(stop);
  return true;
}

void ScrollView::add(Node* child) {
  inner_ ? inner_->add(child) : Layout::add(child);
}

const std::vector<RefPtr<Node>>& ScrollView::children() const {
  return inner_ ? inner_->children() : Layout::children();
}

void ScrollView::removeAllChildren() {
  inner_ ? inner_->removeAllChildren() : Layout::removeAllChildren();
}

void ScrollView::setSize(Size s) {
  const Size old = size();
  Layout::setSize(s);
  if (!inner_) return;
  // Keeps the content's top at the same distance from the view's top, as y counts from the bottom.
  if (vertical_) inner_->setY(inner_->position().y + s.h - old.h);
  if (inner_->size() == old) inner_->setSize(s);  // nobody has given it a size of its own
}

ScrollView::Limits ScrollView::limits() const {
  const Size all = inner_->size(), seen = size();
  // For a column, low is the place where its top is in sight and high the one for its bottom. A
  // view of 300 with content of 500 gives -200 to 0. Content of 100 gives 200 for both, so it
  // stays at the top.
  if (vertical_) return {seen.h - all.h, std::max(0.0f, seen.h - all.h)};
  return {std::min(0.0f, seen.w - all.w), 0};
}

float ScrollView::place() const {
  return vertical_ ? inner_->position().y : inner_->position().x;
}

void ScrollView::moveTo(float place) {
  const Vec2 old = inner_->position();
  inner_->setPosition(vertical_ ? Vec2{old.x, place} : Vec2{place, old.y});
  // Marks the move as the view's own. Otherwise notice would take it for a place set from outside
  // and end the glide.
  known_ = inner_->position();
  if (known_ == old) return;
  scrolled();
  const auto tell = onScroll_;
  if (!tell) return;
  // A handler may drop the last reference to the view, and there may be another call to come.
  const RefPtr<ScrollView> alive(this);
  const Limits l = limits();
  tell(this, Scroll::Scrolling);
  // The top of a column counts as the left end and its bottom as the right end. Where the limits
  // are equal, both are told.
  if (vertical_ ? place <= l.low : place >= l.high) tell(this, Scroll::LeftEnd);
  if (vertical_ ? place >= l.high : place <= l.low) tell(this, Scroll::RightEnd);
}

void ScrollView::scroll(float percent, float seconds, bool slowDown) {
  if (std::isnan(percent)) return;
  // An outside move has to be noted before the glide starts, or the next update would find it and
  // stop the new glide.
  notice();
  const Limits l = limits();
  const float part = std::clamp(percent, 0.0f, 100.0f) / 100;
  pull_.letGo();
  // 0 percent is the top or the left end. With limits of -200 and 0, 25 percent leads a column to
  // -150 and a row to -50.
  glide_.start(place(), vertical_ ? std::lerp(l.low, l.high, part) : std::lerp(l.high, l.low, part), seconds, slowDown);
}

void ScrollView::scrollBy(float points) {
  constexpr float kSeconds = 0.25f;
  if (pull_.on() || !touchable() || !enabled()) return;
  notice();
  // Counts from where the running glide will end, so quick calls add up. With pages, a call during
  // a glide is dropped instead.
  if (page_ <= 0) return goTo(heading() + points, kSeconds, true);
  if (!glide_.on()) turn(points < 0 ? -1 : 1, kTurn, true);
}

// The way from the beginning of the content, growing towards its end, whichever the axis. A
// running glide counts as already arrived. With limits of -200 and 0, a column at -150 gives 50.
float ScrollView::heading() const {
  const float to = glide_.on() ? glide_.target() : place();
  return vertical_ ? to - limits().low : limits().high - to;
}

void ScrollView::goTo(float way, float seconds, bool slowDown) {
  const Limits l = limits();
  // The reverse of heading, kept within the limits.
  glide_.start(place(), std::clamp(vertical_ ? l.low + way : l.high - way, l.low, l.high), seconds, slowDown);
}

int ScrollView::page() const {
  return page_ > 0 ? static_cast<int>(std::lround(heading() / page_)) : 0;
}

void ScrollView::turn(int pages, float seconds, bool slowDown) {
  if (pull_.on()) return;
  notice();
  // page() goes by the glide's target, so two turns in quick succession lead two pages on.
  goTo(static_cast<float>(page() + pages) * page_, seconds, slowDown);
}

// A place given by the game or by an action holds.
void ScrollView::notice() {
  // moveTo keeps known_ up to date, so a difference means that something else has moved the
  // content, such as Column when it grows.
  if (known_ == inner_->position()) return;
  known_ = inner_->position();
  glide_.stop();
  scrolled();
}

void ScrollView::update(float dt) {
  notice();
  if (pull_.on()) return pull_.frame(place());
  if (glide_.on()) moveTo(glide_.step(dt));
}

bool ScrollView::takesOver(const TouchInfo& t) {
  const Limits l = limits();
  // Content that fits leaves the touch to others, unless it stands away from its place.
  if (!touchable() || !enabled() || (l.low == l.high && l.hold(place()))) return false;
  const Vec2 moved = toLocal(t.pos) - toLocal(t.start);
  // The exchange clears caught_ even if the pull is refused, so one catch serves one attempt.
  if (!pull_.takes(t.id, vertical_ ? moved.y : moved.x, place(), std::exchange(caught_, false))) return false;
  glide_.stop();
  Layout::touchCancelled(t);  // no longer a press on the view itself
  return true;
}

void ScrollView::touchMoved(const TouchInfo& t) {
  if (!pull_.by(t.id)) return Layout::touchMoved(t);
  const Vec2 moved = toLocal(t.pos) - toLocal(t.start);
  const Limits l = limits();
  moveTo(softLimit(pull_.place(vertical_ ? moved.y : moved.x), l.low, l.high, vertical_ ? size().h : size().w));
}

void ScrollView::letGo(float speed) {
  pull_.letGo();
  const Limits l = limits();
  if (page_ <= 0) return glide_.runOut(place(), speed, l.low, l.high);
  // Content moves up in a column but left in a row when it goes on, so the speed changes its sign
  // for a row.
  const float pages = heading() / page_, onward = vertical_ ? speed : -speed;
  const bool flick = std::abs(speed) >= kFlick;
  // At 2.3 pages a flick onward leads to page 3, and a flick back or a slow release to page 2.
  // goTo keeps the result within the content.
  goTo(page_ * (!flick ? std::round(pages) : onward > 0 ? std::ceil(pages) : std::floor(pages)), kTurn, true);
}

void ScrollView::touchEnded(const TouchInfo& t) {
  pull_.by(t.id) ? letGo(pull_.speed()) : Layout::touchEnded(t);
}

void ScrollView::touchCancelled(const TouchInfo& t) {
  // Without speed the content stays where it is, or returns to its limits or the nearest page.
  pull_.by(t.id) ? letGo(0) : Layout::touchCancelled(t);
}

void ScrollView::enter() {
  Layout::enter();
  startUpdate();
}

void ScrollView::exit() {
  // A pull left on would keep update from gliding and scrollBy and turn from working.
  if (pull_.on()) letGo(0);
  Layout::exit();
}

}  // namespace engine
