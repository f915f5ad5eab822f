// Plays the tracks of a scene file on a tree of nodes.
#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/nodes/home.h"
#include "engine/scenefile/scene_data.h"
#include "engine/scenefile/scenefile.h"
#include "engine/widgets/widgets.h"

namespace engine {

namespace {

constexpr double kFramesPerSecond = 60;
constexpr double kFrameSlack = 0.006;  // frames; a tenth of a millisecond

// Written lengths and speeds are rounded: next to a whole frame is on it.
double snapped(double frame) {
  const double whole = std::round(frame);
  return std::abs(frame - whole) < kFrameSlack ? whole : frame;
}

void setPicture(Node& n, const std::string& name) {
  if (Sprite* s = dynamic_cast<Sprite*>(&n)) s->setPicture(name);
  if (ImageView* v = dynamic_cast<ImageView*>(&n)) v->setPicture(name);
}

// A timeline as a step of another action: sets it going and is done.
class Launch : public Action {
 public:
  explicit Launch(Action* a) : action_(a) {}
  ActionPtr clone() const override { return ActionPtr::adopt(new Launch(action_->clone().get())); }

 protected:
  bool step(double&) override {
    target()->run(action_);
    return true;
  }

 private:
  ActionPtr action_;
};

}  // namespace

struct Timeline::State {
  struct Moved {  // a node that a track has found
    Weak<Node> node;
    std::shared_ptr<Home> home;
    const Track* track = nullptr;
    int picture = -1;  // shown now
    void show(float frame, const std::vector<std::string>& pictures);
  };

  std::shared_ptr<const TimelineData> data;
  int frames = 0;
  Weak<Node> node;  // where it ran last; poses still show there after it was stopped
  std::vector<Moved> moved;

  int from = 0, to = 0;
  double at = 0, told = 0;  // frames: shown, and up to where events were told
  float speed = 1;
  bool playing = false, loop = false;
  bool waiting = false;  // a pose that no node has seen yet
  unsigned plays = 0;    // grows with each play and pause

  std::function<void()> onLast;
  std::function<void(std::string_view)> onFrame;
  unsigned lastSet = 0, frameSet = 0;  // grow whenever the callbacks are replaced

  // The callback may replace or clear itself while it runs.
  template <class F, class... A>
  void call(F& slot, const unsigned& changes, A... a) {
    if (!slot) return;
    const unsigned before = changes;
    F f = std::exchange(slot, nullptr);
    f(a...);
    if (changes == before) slot = std::move(f);
  }
};

void Timeline::State::Moved::show(float frame, const std::vector<std::string>& pictures) {
  Node* n = node.get();
  if (!n) return;
  for (const Channel& c : track->channels) {
    const auto v = c.at(frame);
    switch (c.what) {
      case Tracked::X:
        n->setX(home->at.x + v[0]);
        home->lastAt.x = n->position().x;
        break;
      case Tracked::Y:
        n->setY(home->at.y + v[0]);
        home->lastAt.y = n->position().y;
        break;
      case Tracked::Scale:
      case Tracked::Width:
        n->setScale(home->scale.x * v[0], home->scale.y * (c.what == Tracked::Width ? 1 : v[0]));
        home->lastScale = n->scale();
        break;
      case Tracked::Rot:
        n->setRotation(home->rot + v[0]);
        home->lastRot = n->rotation();
        break;
      case Tracked::Alpha:
        n->setOpacity(byte(v[0]));
        break;
      case Tracked::Tint:
        n->setColor({byte(v[0]), byte(v[1]), byte(v[2])});
        break;
      case Tracked::Show:
        if (n->visible() != (v[0] != 0)) n->setVisible(v[0] != 0);
        break;
      case Tracked::Pic:
        if (picture == static_cast<int>(v[0])) break;
        picture = static_cast<int>(v[0]);
        setPicture(*n, pictures[static_cast<size_t>(picture)]);
        break;
    }
  }
}

Timeline::Timeline() : state_(std::make_unique<State>()) {}
Timeline::~Timeline() = default;

Timeline* Timeline::create(std::string_view file) {
  const SceneFile* scene = SceneFile::load(file);
  if (!scene) return nullptr;
  Timeline* t = new Timeline;  // its first reference ends with this frame
  t->state_->data = scene->data_->timeline;
  t->state_->frames = t->state_->data->frames;
  t->autorelease();
  return t;
}

ActionPtr Timeline::clone() const {
  const auto t = RefPtr<Timeline>::adopt(new Timeline);
  const State& s = *state_;
  t->state_->data = s.data;
  t->state_->frames = s.frames;
  t->state_->speed = s.speed;
  t->state_->onLast = s.onLast;
  t->state_->onFrame = s.onFrame;
  t->set(s.from, s.to, s.playing, s.loop);
  return t;
}

ActionPtr Timeline::asStep() {
  return ActionPtr::adopt(new Launch(this));
}

void Timeline::play(bool loop) {
  playFrames(0, state_->frames, loop);
}

void Timeline::playFrames(int from, int to, bool loop) {
  from = std::max(from, 0);
  set(from, std::max(from, to), true, loop);
}

void Timeline::playRange(std::string_view name, bool loop) {
  const auto range = state_->data->ranges.find(name);
  if (range != state_->data->ranges.end()) playFrames(range->second.first, range->second.second, loop);
}

void Timeline::pauseAt(int frame) {
  set(std::max(frame, 0), std::max(frame, 0), false, false);
}

void Timeline::set(int from, int to, bool playing, bool loop) {
  State& s = *state_;
  ++s.plays;
  s.from = from;
  s.to = to;
  s.at = from;
  s.told = from - 1;
  s.playing = playing;
  s.loop = loop;
  s.waiting = true;
  const RefPtr<Node> n = s.node.get();
  if (!n) return;
  if (target_) return n->run(this);  // the one started last wins, so it moves to the end of the line
  findNodes();
  show();
}

void Timeline::begin(Node* n) {
  Action::begin(n);
  state_->node = n;
  findNodes();
  if (state_->playing || state_->waiting) show();
}

void Timeline::findNodes() {
  State& s = *state_;
  Node* root = s.node.get();
  s.moved.clear();
  for (const Track& t : s.data->tracks) {
    Node* n = t.path.empty() ? root : root->find(t.path);
    if (n) s.moved.push_back({n, homeOf(*n), &t});
  }
}

void Timeline::show() {
  state_->waiting = false;
  for (State::Moved& m : state_->moved) m.show(static_cast<float>(snapped(state_->at)), state_->data->pictures);
}

bool Timeline::step(double& time) {
  State& s = *state_;
  if (!s.playing) return false;  // still bound: it may play again
  const unsigned plays = s.plays, set = s.lastSet;
  s.at += time * kFramesPerSecond * s.speed;
  const bool last = s.at >= s.to - kFrameSlack;
  if (last && s.loop) {
    nextRound();
    return false;
  }
  if (last) s.at = s.to;
  s.playing = !last;
  show();
  tellEvents(s.told, snapped(s.at));
  // A play that an event has started does not take away the end of this one, unless it brought an end of its own.
  if (last && target_ && (s.plays == plays || s.lastSet == set)) s.call(s.onLast, s.lastSet);
  return false;
}

// The last frame of a round is the first of the next.
void Timeline::nextRound() {
  State& s = *state_;
  const unsigned plays = s.plays;
  const int length = s.to - s.from;
  const bool over = s.at > s.to + kFrameSlack;
  if (over) s.at = length > 0 ? s.from + std::fmod(s.at - s.from, length) : s.from;
  show();
  tellEvents(s.told, s.to);
  if (over && s.plays == plays && target_) tellEvents(s.from - 1, snapped(s.at));
}

void Timeline::tellEvents(double from, double to) {
  State& s = *state_;
  const unsigned plays = s.plays;
  s.told = to;
  for (const auto& [frame, name] : s.data->events) {
    if (frame <= from || frame > to) continue;
    if (s.plays != plays || !target_) return;
    s.call(s.onFrame, s.frameSet, std::string_view(name));
  }
}

void Timeline::onLast(std::function<void()> f) {
  ++state_->lastSet;
  state_->onLast = std::move(f);
}

void Timeline::onFrame(std::function<void(std::string_view)> f) {
  ++state_->frameSet;
  state_->onFrame = std::move(f);
}

void Timeline::setSpeed(float factor) {
  if (factor >= 0 && std::isfinite(factor)) state_->speed = factor;
}

int Timeline::frames() const {
  return state_->frames;
}

int Timeline::rangeStart(std::string_view name) const {
  const auto range = state_->data->ranges.find(name);
  return range == state_->data->ranges.end() ? -1 : range->second.first;
}

}  // namespace engine
