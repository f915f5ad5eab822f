// The single steps: waiting, calling, moving, fading, turning, frame animations.
#include <algorithm>
#include <array>
#include <cmath>

#include "engine/anim/action.h"
#include "engine/gfx/picture.h"

namespace engine {

namespace {

using Values = std::array<float, 3>;

// What a movement reads and writes.
struct Property {
  Values (*read)(const Node& n);
  void (*write)(Node& n, const Values& v);
};

constexpr Property kPosition{[](const Node& n) {
                               return Values{n.position().x, n.position().y};
                             },
                             [](Node& n, const Values& v) {
                               n.setPosition({v[0], v[1]});
                             }};
constexpr Property kScale{[](const Node& n) {
                            return Values{n.scale().x, n.scale().y};
                          },
                          [](Node& n, const Values& v) { n.setScale(v[0], v[1]); }};
constexpr Property kRotation{[](const Node& n) { return Values{n.rotation()}; },
                             [](Node& n, const Values& v) { n.setRotation(v[0]); }};
constexpr Property kRotationY{[](const Node& n) { return Values{n.rotationY()}; },
                              [](Node& n, const Values& v) { n.setRotationY(v[0]); }};
constexpr Property kOpacity{[](const Node& n) { return Values{static_cast<float>(n.opacity())}; },
                            [](Node& n, const Values& v) { n.setOpacity(byte(v[0])); }};
constexpr Property kTint{[](const Node& n) {
                           const Color c = n.color();
                           return Values{float(c.r), float(c.g), float(c.b)};
                         },
                         [](Node& n, const Values& v) {
                           n.setColor({byte(v[0]), byte(v[1]), byte(v[2])});
                         }};

Values along(const Values& from, const Values& change, float t) {
  return {from[0] + change[0] * t, from[1] + change[1] * t, from[2] + change[2] * t};
}

// To a fixed value, or to a multiple of the one it finds.
class To : public Interval {
 public:
  To(float s, const Property& p, Values end, bool factor) : property_(p), end_(end), factor_(factor) { init(s); }
  ActionPtr clone() const override { return ActionPtr::adopt(new To(seconds(), property_, end_, factor_)); }

 protected:
  void start() override {
    from_ = property_.read(*target());
    // The goal is worked out anew at each start while end_ stays as given. So repeat(scaleBy(s,
    // 2), 3) on a scale of 1 goes to 2, 4 and 8.
    goal_ = end_;
    if (factor_) std::transform(from_.begin(), from_.end(), end_.begin(), goal_.begin(), std::multiplies<>());
  }
  void update(float t) override {
    const Values way{goal_[0] - from_[0], goal_[1] - from_[1], goal_[2] - from_[2]};
    // The goal itself is written at 1, because adding the way to the start can round to a
    // neighbouring number. Before that the value rests on from_ and goal_ alone, so what others
    // write meanwhile is overwritten.
    property_.write(*target(), t == 1 ? goal_ : along(from_, way, t));
  }

 private:
  // Only a reference is kept, so the Property must outlive the action, as the constants above do.
  // A temporary must not be passed in.
  const Property& property_;
  Values end_, from_{}, goal_{};
  bool factor_;
};

// Adds a change. What others write to the node meanwhile moves the start along, so that movements add up.
class By : public Interval {
 public:
  By(float s, const Property& p, Values change) : property_(p), change_(change) { init(s); }
  ActionPtr clone() const override { return ActionPtr::adopt(new By(seconds(), property_, change_)); }

 protected:
  void start() override { from_ = written_ = property_.read(*target()); }
  void update(float t) override {
    const Values now = property_.read(*target());
    for (size_t i = 0; i < now.size(); ++i) {
      // From 0 with a change of 100, half the way writes 50. If another action then moves the node
      // to 60, from_ becomes 10 and the last step writes 110, so both changes count in full.
      if (now[i] != written_[i]) from_[i] += now[i] - written_[i];
    }
    property_.write(*target(), along(from_, change_, t));
    // Read back instead of keeping the computed value: if the node stores it rounded or otherwise
    // altered, the difference would pass for a change by others in the next update.
    written_ = property_.read(*target());
  }

 private:
  const Property& property_;
  Values change_, from_{}, written_{};
};

class Bezier : public Interval {
 public:
  Bezier(float s, Vec2 a, Vec2 b, Vec2 end) : a_(a), b_(b), end_(end) { init(s); }
  ActionPtr clone() const override { return ActionPtr::adopt(new Bezier(seconds(), a_, b_, end_)); }

 protected:
  void start() override { from_ = target()->position(); }
  void update(float t) override {
    const float u = 1 - t;
    // Cubic Bezier weights, which add up to 1: at t = 0.5 they are 1/8, 3/8, 3/8 and 1/8. At t = 1
    // the first three are 0 and the node stands on end_.
    target()->setPosition(from_ * (u * u * u) + a_ * (3 * u * u * t) + b_ * (3 * u * t * t) + end_ * (t * t * t));
  }

 private:
  Vec2 a_, b_, end_, from_;
};

class Delay : public Interval {
 public:
  explicit Delay(float s) { init(s); }
  ActionPtr clone() const override { return ActionPtr::adopt(new Delay(seconds())); }

 protected:
  void update(float) override {}
};

class Call : public Action {
 public:
  explicit Call(std::function<void()> f) : f_(std::move(f)) {}
  ActionPtr clone() const override { return ActionPtr::adopt(new Call(f_)); }

 protected:
  bool step(double&) override {
    // An empty std::function would throw when called, hence the check. The time is left untouched,
    // so in a sequence the next step gets all of it. The callback may stop this very action, so
    // nothing is touched after it.
    if (f_) f_();
    return true;
  }

 private:
  std::function<void()> f_;
};

// A change of the node that takes no time.
class Change : public Action {
 public:
  using Fn = void (*)(Node& n, Vec2 v);
  explicit Change(Fn f, Vec2 v = {}) : f_(f), v_(v) {}
  ActionPtr clone() const override { return ActionPtr::adopt(new Change(f_, v_)); }

 protected:
  bool step(double&) override {
    f_(*target(), v_);
    return true;
  }

 private:
  Fn f_;
  Vec2 v_;
};

class Blink : public Interval {
 public:
  Blink(float s, int times) : times_(std::max(times, 1)) { init(s); }
  ActionPtr clone() const override { return ActionPtr::adopt(new Blink(seconds(), times_)); }

 protected:
  void begin(Node* n) override {
    Interval::begin(n);
    // stop() can come before start() when the action is cut early. Without this reset, a second
    // run cut that way would write back the visibility remembered from the first.
    changed_ = false;
  }
  void start() override {
    before_ = target()->visible();
    changed_ = true;
  }
  void update(float t) override {
    // Each blink hides the node in its first half and shows it in the second. With 2 times, t =
    // 0.1 gives 0.2, hidden, and t = 0.3 gives 0.6, shown. At t = 1 the fraction is 0, hidden
    // again, and stop() then puts back the state found at the start.
    const float part = t * static_cast<float>(times_);
    target()->setVisible(part - std::floor(part) >= 0.5f);
  }
  void stop() override {
    if (changed_) target()->setVisible(before_);
  }

 private:
  int times_;
  bool before_ = true, changed_ = false;
};

// Plays the animation at the speed it has when the turn comes, and leaves the last frame.
class Animate : public Interval {
 public:
  Animate(Animation* a, bool back) : animation_(a), back_(back) { init(0); }
  ActionPtr clone() const override { return ActionPtr::adopt(new Animate(animation_.get(), back_)); }

 protected:
  double length() const override {
    // Worked out on each call, so that holders can ask before the action has run: 4 frames at 0.1
    // seconds with 2 loops make 0.8. A negative frame time counts as 0, and then the last picture
    // appears in the first step.
    return std::max(0.0f, animation_->secondsPerFrame()) * static_cast<float>(pictures());
  }
  void start() override { setSeconds(static_cast<float>(length())); }
  void update(float t) override {
    Sprite* sprite = dynamic_cast<Sprite*>(target());
    const int all = static_cast<int>(animation_->frames().size());
    // On a node that is no Sprite the action still takes its time but shows nothing. Without
    // frames, the clamp and the remainder below would have no valid range.
    if (!sprite || all == 0) return;
    // A picture stands from the first pass of its time to the last, hence the rounding up.
    const int shown = static_cast<int>(std::ceil(t * static_cast<float>(pictures()) - 0.01f)) - 1;
    // With 4 frames and 2 loops, t = 0.75 gives ceil(5.99) - 1 = 5, which is frame 1 of the second
    // loop, or frame 2 when played backwards. The clamp is needed because an easing may pass a t
    // below 0 or above 1.
    const int i = std::clamp(shown, 0, pictures() - 1) % all;
    sprite->setFrame(animation_->frames()[back_ ? all - 1 - i : i].get());
  }

 private:
  int pictures() const { return static_cast<int>(animation_->frames().size()) * std::max(animation_->loops(), 1); }
  RefPtr<Animation> animation_;
  bool back_;
};

// A length worked out as negative or as nonsense still has to arrive.
float sound(float s) {
  // NaN fails the first comparison and infinity the second test. With 0 seconds an interval makes
  // its update(1) in the first step, so the end value is still written.
  return s > 0 && std::isfinite(s) ? s : 0;
}

ActionPtr to(float s, const Property& p, Values end, bool factor = false) {
  return ActionPtr::adopt(new To(sound(s), p, end, factor));
}
ActionPtr by(float s, const Property& p, Values change) {
  return ActionPtr::adopt(new By(sound(s), p, change));
}
ActionPtr change(Change::Fn f, Vec2 v = {}) {
  return ActionPtr::adopt(new Change(f, v));
}

}  // namespace

namespace act {

ActionPtr delay(float s) {
  return ActionPtr::adopt(new Delay(sound(s)));
}
ActionPtr call(std::function<void()> f) {
  return ActionPtr::adopt(new Call(std::move(f)));
}
ActionPtr show() {
  return change([](Node& n, Vec2) { n.setVisible(true); });
}
ActionPtr hide() {
  return change([](Node& n, Vec2) { n.setVisible(false); });
}
ActionPtr remove() {
  // Belongs at the end of a sequence: if the removal makes the runner forget the node, the whole
  // chain is dropped and later steps do not run.
  return change([](Node& n, Vec2) { n.removeFromParent(); });
}
ActionPtr place(Vec2 p) {
  // Fn is a plain function pointer, so the lambda cannot capture p. The point travels as the
  // second argument and is stored in v_.
  return change([](Node& n, Vec2 v) { n.setPosition(v); }, p);
}
ActionPtr moveTo(float s, Vec2 p) {
  return to(s, kPosition, {p.x, p.y});
}
ActionPtr moveBy(float s, Vec2 d) {
  return by(s, kPosition, {d.x, d.y});
}
ActionPtr bezierTo(float s, Vec2 control1, Vec2 control2, Vec2 end) {
  return ActionPtr::adopt(new Bezier(sound(s), control1, control2, end));
}
ActionPtr scaleTo(float s, float f) {
  return scaleTo(s, f, f);
}
ActionPtr scaleTo(float s, float x, float y) {
  return to(s, kScale, {x, y});
}
ActionPtr scaleBy(float s, float f) {
  return to(s, kScale, {f, f}, true);
}
ActionPtr rotateTo(float s, float deg) {
  return to(s, kRotation, {deg});
}
ActionPtr rotateBy(float s, float deg) {
  return by(s, kRotation, {deg});
}
ActionPtr rotateYBy(float s, float deg) {
  return by(s, kRotationY, {deg});
}
ActionPtr fadeIn(float s) {
  // Starts from the opacity the node has at that moment, not from 0, so a node already at 255
  // shows no change.
  return fadeTo(s, 255);
}
ActionPtr fadeOut(float s) {
  return fadeTo(s, 0);
}
ActionPtr fadeTo(float s, int opacity) {
  return to(s, kOpacity, {static_cast<float>(opacity)});
}
ActionPtr tintTo(float s, Color c) {
  return to(s, kTint, {float(c.r), float(c.g), float(c.b)});
}
ActionPtr blink(float s, int times) {
  return ActionPtr::adopt(new Blink(sound(s), times));
}
ActionPtr animate(Animation* a) {
  // Null is a valid answer: holders leave it out of their lists and ActionRunner::run ignores it.
  return a ? ActionPtr::adopt(new Animate(a, false)) : nullptr;
}
ActionPtr animateBack(Animation* a) {
  return a ? ActionPtr::adopt(new Animate(a, true)) : nullptr;
}

}  // namespace act

}  // namespace engine
