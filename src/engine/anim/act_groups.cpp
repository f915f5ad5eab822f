// Actions made of others: sequences, actions side by side, repetition, bent clocks.
#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/anim/action.h"

namespace engine {

namespace {
// Equal to kActionSlack in action.cpp, by which a single step may end early. Here it tells whether
// lengths are equal, a round of Repeat was empty or the clock of Bent has run out.
constexpr double kSlack = 1e-4;  // seconds that count as none
}

// What the holders may do with the actions they hold. One object in two holders is a mistake of the caller; it then
// may have lost its node and counts as ended.
class Chain : public Action {
 protected:
  // Action befriends Chain, but friendship is not inherited, so the holders below reach the
  // protected methods of the actions they hold through these static helpers.
  static void open(Action& a, Node* n) { a.begin(n); }
  static bool go(Action& a, double& time) { return !a.target_ || a.step(time); }
  static void close(Action& a) { a.drop(); }
  static void cut(Action& a) {
    // The turn grows before halt(), so that a step of this action still under way sees that it was
    // cut. If halt() led to a new begin, the turn has grown again and drop() is left out, since it
    // would take the node from the fresh run.
    const unsigned turn = ++a.turn_;
    if (a.target_) a.halt();
    if (a.turn_ == turn) a.drop();
  }
  static double lengthOf(const Action& a) { return a.length(); }
  static std::vector<ActionPtr> steps(std::vector<ActionPtr> all) {
    // Lists may hold null, as act::animate gives for a null animation. Repeat and Bent take
    // element 0 of the result and so need a non-null action, which the functions in act check
    // first.
    std::erase_if(all, [](const ActionPtr& a) { return !a; });
    for (ActionPtr& a : all) a = a->asStep();
    return all;
  }
  static std::vector<ActionPtr> copies(const std::vector<ActionPtr>& all) {
    std::vector<ActionPtr> copy;
    for (const ActionPtr& a : all) copy.push_back(a->clone());
    return copy;
  }
};

namespace {

class Sequence : public Chain {
 public:
  explicit Sequence(std::vector<ActionPtr> all) : steps_(steps(std::move(all))) {}
  ActionPtr clone() const override { return ActionPtr::adopt(new Sequence(copies(steps_))); }

 protected:
  void begin(Node* n) override {
    Action::begin(n);
    at_ = 0;
    if (!steps_.empty()) open(*steps_[0], n);
  }
  bool step(double& time) override {
    const unsigned turn = turn_;
    // One pass may run through several steps, each getting what the one before left. With delays
    // of 0.2 and 1 and a pass of 0.3 seconds, the first leaves 0.1, which the second takes in the
    // same pass. An empty list ends at once.
    while (at_ < steps_.size()) {
      const bool ended = go(*steps_[at_], time);
      if (turn_ != turn) return true;
      if (!ended) return false;
      close(*steps_[at_]);
      if (++at_ < steps_.size()) open(*steps_[at_], target_);
    }
    return true;
  }
  void halt() override {
    if (at_ < steps_.size()) cut(*steps_[at_]);
  }
  void drop() override {
    Action::drop();
    if (at_ < steps_.size()) close(*steps_[at_]);
  }
  double length() const override {
    double sum = 0;
    for (const ActionPtr& a : steps_) sum += lengthOf(*a);
    return sum;
  }

 private:
  std::vector<ActionPtr> steps_;
  size_t at_ = 0;
};

class SideBySide : public Chain {
 public:
  explicit SideBySide(std::vector<ActionPtr> all) : all_(steps(std::move(all))), ended_(all_.size()) {}
  ActionPtr clone() const override { return ActionPtr::adopt(new SideBySide(copies(all_))); }

  // When all last equally long, bending each is the same as bending the whole, and curves may swing past the end.
  ActionPtr eased(Curve c, float rate) const {
    std::vector<ActionPtr> bent;
    for (const ActionPtr& a : all_) {
      // With lengths of 1 and 2 seconds, bending each over its own length would shift them against
      // each other. Null sends ease() on to Bent, which bends their common clock instead.
      if (std::abs(lengthOf(*a) - length()) > kSlack) return nullptr;
      bent.push_back(act::ease(c, a, rate));
    }
    return act::together(std::move(bent));
  }

 protected:
  void begin(Node* n) override {
    Action::begin(n);
    std::fill(ended_.begin(), ended_.end(), false);
    for (const ActionPtr& a : all_) open(*a, n);
  }
  bool step(double& time) override {
    const unsigned turn = turn_;
    double rest = time;  // of the one that ends last
    bool all = true;
    for (size_t i = 0; i < all_.size(); ++i) {
      if (ended_[i]) continue;
      double own = time;
      const bool ended = go(*all_[i], own);
      if (turn_ != turn) return true;
      if (ended) close(*all_[i]);
      ended_[i] = ended;
      all = all && ended;
      // With lengths of 1.0 and 1.2, both at 0.9, a pass of 0.5 leaves rests of 0.4 and 0.2, and
      // 0.2 goes to whatever follows.
      rest = std::min(rest, own);
    }
    time = all ? rest : 0;
    return all;
  }
  void halt() override {
    const unsigned turn = turn_;
    for (size_t i = 0; i < all_.size() && turn_ == turn; ++i) {
      if (!ended_[i]) cut(*all_[i]);
    }
  }
  void drop() override {
    Action::drop();
    for (size_t i = 0; i < all_.size(); ++i) {
      if (!ended_[i]) close(*all_[i]);
    }
  }
  double length() const override {
    double longest = 0;
    for (const ActionPtr& a : all_) longest = std::max(longest, lengthOf(*a));
    return longest;
  }

 private:
  std::vector<ActionPtr> all_;
  std::vector<bool> ended_;
};

class Repeat : public Chain {
 public:
  static constexpr int kForever = -1;
  Repeat(const ActionPtr& a, int times) : inner_(steps({a})[0]), times_(times) {}
  ActionPtr clone() const override { return ActionPtr::adopt(new Repeat(inner_->clone(), times_)); }

 protected:
  void begin(Node* n) override {
    Action::begin(n);
    round_ = 0;
    spent_ = 0;
    open(*inner_, n);
  }
  bool step(double& time) override {
    const unsigned turn = turn_;
    while (round_ != times_) {
      const double before = time;
      const bool ended = go(*inner_, time);
      if (turn_ != turn) return true;
      // Summed over passes, as a round may last many frames. Judged by its last pass alone, a long
      // round could look empty.
      spent_ += before - time;
      if (!ended) return false;
      close(*inner_);
      const bool empty = spent_ < kSlack;
      spent_ = 0;
      // An endless repeat leaves round_ at 0, which differs from kForever, so the loop condition
      // holds and the counter cannot overflow.
      if (times_ != kForever) ++round_;
      if (round_ != times_) open(*inner_, target_);
      if (times_ == kForever && empty) return false;  // one round a frame, else it would never let go
    }
    return true;
  }
  void halt() override { cut(*inner_); }
  void drop() override {
    Action::drop();
    close(*inner_);
  }
  double length() const override {
    return times_ == kForever ? std::numeric_limits<double>::infinity() : times_ * lengthOf(*inner_);
  }

 private:
  ActionPtr inner_;
  int times_, round_ = 0;
  double spent_ = 0;  // time that the present round has taken
};

}  // namespace

// One movement along a curve.
class Eased : public Interval {
 public:
  Eased(Curve c, Interval* inner, float rate) : curve_(c), inner_(inner), rate_(rate) { init(inner->seconds()); }
  ActionPtr clone() const override {
    const ActionPtr copy = inner_->clone();
    return ActionPtr::adopt(new Eased(curve_, static_cast<Interval*>(copy.get()), rate_));
  }

 protected:
  void begin(Node* n) override {
    Interval::begin(n);
    // The inner action never gets step(), as the clock is kept here. It still needs begin() for
    // its target and its flags, and then gets start, update and stop directly.
    inner_->begin(n);
  }
  void start() override {
    inner_->start();
    // Some lengths, such as that of Animate, are set only in start(). Interval::step compares with
    // seconds_ right after it, so the new length already counts in the first pass.
    setSeconds(inner_->seconds());
  }
  void update(float t) override { inner_->update(t < 1 ? bend(curve_, t, rate_) : 1); }
  void stop() override { inner_->stop(); }
  void drop() override {
    Interval::drop();
    inner_->drop();
  }

 private:
  Curve curve_;
  RefPtr<Interval> inner_;
  float rate_;
};

namespace {

// A whole chain on a bent clock. The clock waits while the curve swings back, so that no step runs twice.
class Bent : public Chain {
 public:
  Bent(Curve c, const ActionPtr& inner, float rate) : curve_(c), inner_(steps({inner})[0]), rate_(rate) {}
  ActionPtr clone() const override { return ActionPtr::adopt(new Bent(curve_, inner_->clone(), rate_)); }
  bool ends() const { return std::isfinite(length()); }

 protected:
  void begin(Node* n) override {
    Action::begin(n);
    elapsed_ = reached_ = 0;
    ended_ = false;
    total_ = lengthOf(*inner_);
    open(*inner_, n);
  }
  bool step(double& time) override {
    const unsigned turn = turn_;
    elapsed_ += time;
    // A total of 0 makes this true in the first pass, so the division below is done only with a
    // total_ above the slack.
    const bool last = elapsed_ >= total_ - kSlack;
    if (!ended_) {
      // On the last pass the inner action gets far more time than it needs, so that it ends even
      // if rounding or a length that grew at its start left it behind. Endless ones are kept out
      // by ends() in ease().
      constexpr double kRest = 1e9;
      const double to = last ? kRest : total_ * bend(curve_, static_cast<float>(elapsed_ / total_), rate_);
      // With a total of 2, reached_ at 0.9 and a curve value of 0.4, the aim is 0.8 and the share
      // 0. The inner clock moves again once the curve passes 0.45.
      double share = std::max(0.0, to - reached_);
      reached_ += share;
      ended_ = go(*inner_, share);
      if (turn_ != turn) return true;
      if (ended_) close(*inner_);
    }
    // The rest comes from the outer clock, since share is bent time. With a total of 1 and 1.02
    // elapsed, 0.02 is handed on.
    time = last ? elapsed_ - total_ : 0;
    return last;
  }
  void halt() override {
    if (!ended_) cut(*inner_);
  }
  void drop() override {
    Action::drop();
    if (!ended_) close(*inner_);
  }
  double length() const override { return lengthOf(*inner_); }

 private:
  Curve curve_;
  ActionPtr inner_;
  float rate_;
  double elapsed_ = 0, reached_ = 0, total_ = 0;
  bool ended_ = false;
};

}  // namespace

namespace act {

ActionPtr seq(std::vector<ActionPtr> steps) {
  return ActionPtr::adopt(new Sequence(std::move(steps)));
}
ActionPtr together(std::vector<ActionPtr> all) {
  return ActionPtr::adopt(new SideBySide(std::move(all)));
}
ActionPtr repeat(ActionPtr a, int times) {
  // The limit keeps a negative count from being taken for kForever: -1 gives no rounds instead of
  // endless ones.
  return a ? ActionPtr::adopt(new Repeat(a, std::max(times, 0))) : nullptr;
}
ActionPtr forever(ActionPtr a) {
  return a ? ActionPtr::adopt(new Repeat(a, Repeat::kForever)) : nullptr;
}

ActionPtr ease(Curve c, ActionPtr inner, float rate) {
  if (Interval* one = dynamic_cast<Interval*>(inner.get())) return ActionPtr::adopt(new Eased(c, one, rate));
  if (SideBySide* many = dynamic_cast<SideBySide*>(inner.get())) {
    if (ActionPtr each = many->eased(c, rate)) return each;
  }
  if (!inner) return nullptr;
  const auto bent = RefPtr<Bent>::adopt(new Bent(c, inner, rate));
  if (!bent->ends()) return inner;  // an endless clock has no curve
  return bent;
}

}  // namespace act

}  // namespace engine
