// The stack of scenes and how one gives way to the next.
#include "engine/app/stage.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

#include "engine/app/dissolve.h"
#include "engine/core/log.h"
#include "engine/gfx/still.h"

namespace engine {

namespace {

constexpr float kSceneFade = 0.25f;  // seconds
constexpr int kNobodyLooks = 20;     // frames that nobody draws

// The last picture of what has gone.
struct Fade {
  RefPtr<Texture> still{};
  float seconds = 0, left = 0;
  Renderer* viewer = nullptr;  // has drawn the last frame
  int unseen = 0;              // frames since then
  std::function<void(Renderer&, const Affine&)> scene{};

  void paint(Renderer& r, const Affine& place) const {
    scene(r, place);
    if (!still) return;
    const Size pixels = still->size(), design = stage().design();
    r.quad(*still, {0, 0, pixels.w, pixels.h}, {0, 0, design.w, design.h}, place,
           {255, 255, 255, byte(255 * left / seconds)});
  }
};

Fade& fade() {
  static auto& f = *new Fade;
  return f;
}

}  // namespace

void dissolve(float seconds) {
  constexpr float kSharpest = 1.5f;  // pixels a point
  Fade& f = fade();
  if (!f.viewer || f.unseen > kNobodyLooks) return;
  if (f.still && f.left == f.seconds) return;  // it has been taken since the last frame
  const Size design = stage().design(), frame = stage().frame();
  const float scale = std::min({frame.w / design.w, frame.h / design.h, kSharpest});
  f.still = takeStill(*f.viewer, {std::round(design.w * scale), std::round(design.h * scale)}, [&] {
    f.paint(*f.viewer, {scale, 0, 0, scale, 0, 0});
  });
  f.seconds = f.left = seconds;
}

Stage& stage() {
  static auto& s = *new Stage;
  return s;
}

Scene* Scene::create() {
  return make<Scene>();
}

bool Scene::init() {
  if (!Node::init()) return false;
  setSize(stage().design());
  return true;
}

Scene* Stage::running() const {
  return running_.get();
}
void Stage::end() {
  ended_ = true;
}
void Stage::setDesign(Size s) {
  design_ = s;
}
Size Stage::design() const {
  return design_;
}
Size Stage::frame() const {
  return frame_;
}

// Requests work on the planned stack; what stands on stage stays whole until the end of the frame.
std::vector<RefPtr<Scene>>& Stage::plan() {
  if (!std::exchange(switching_, true)) planned_ = stack_;
  return planned_;
}

bool Stage::accepts(Scene* s) {
  const auto& scenes = plan();
  if (s && std::find(scenes.begin(), scenes.end(), s) == scenes.end()) return true;
  logf("stage: no scene to show, or one that is already there");
  return false;
}

void Stage::drop(size_t keep) {
  auto& scenes = plan();
  while (scenes.size() > keep) {
    left_.push_back(scenes.back());
    scenes.pop_back();
  }
}

bool Stage::run(Scene* s) {
  return replace(s);
}

bool Stage::push(Scene* s) {
  if (!accepts(s)) return false;
  std::erase(left_, s);
  planned_.emplace_back(s);
  return true;
}

bool Stage::replace(Scene* s) {
  if (!accepts(s)) return false;
  if (!planned_.empty()) drop(planned_.size() - 1);
  return push(s);
}

void Stage::pop() {
  if (plan().size() > 1) return drop(planned_.size() - 1);
  logf("stage: the last scene stays");
}

void Stage::popToRoot() {
  drop(1);
}

void Stage::switchNow() {
  ++fade().unseen;
  if (!std::exchange(switching_, false)) return;
  stack_.swap(planned_);
  planned_.clear();
  auto left = std::exchange(left_, {});
  const RefPtr<Scene> next = stack_.empty() ? nullptr : stack_.back();
  const bool same = next == running_;
  if (!same && running_) {
    if (next) dissolve(kSceneFade);
    static_cast<Node*>(running_.get())->exit();
    running_ = nullptr;
  }
  for (auto& s : left) {
    static_cast<Node*>(s.get())->cleanTree();
    s = nullptr;
  }
  if (same || !next) return;
  running_ = next;
  static_cast<Node*>(next.get())->enter();
}

// A frame that takes long, as the first one of a scene may, does not use up the fade.
void Stage::draw(Renderer& r) {
  constexpr int kMost = 6;
  Fade& f = fade();
  f.viewer = &r;
  f.scene = [this](Renderer& to, const Affine& place) {
    if (running_) static_cast<Node*>(running_.get())->visit(to, place, 1);
  };
  const int frames = std::exchange(f.unseen, 0);
  f.left -= static_cast<float>(std::min(frames, kMost)) * kStep;
  if (f.left <= 0 || frames > kNobodyLooks) f.still = nullptr;
  f.paint(r, {});
}

void Stage::clear() {
  fade() = {};
  drop(0);
  switchNow();
  switching_ = ended_ = false;
  planned_.clear();
  left_.clear();
}

}  // namespace engine
