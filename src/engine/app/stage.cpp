// The stack of scenes and how one gives way to the next.
#include "engine/app/stage.h"

#include <algorithm>
#include <utility>

#include "engine/core/log.h"

namespace engine {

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
  if (!std::exchange(switching_, false)) return;
  stack_.swap(planned_);
  planned_.clear();
  auto left = std::exchange(left_, {});
  const RefPtr<Scene> next = stack_.empty() ? nullptr : stack_.back();
  const bool same = next == running_;
  if (!same && running_) {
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

void Stage::draw(Renderer& r) {
  if (running_) static_cast<Node*>(running_.get())->visit(r, {}, 1);
}

void Stage::clear() {
  drop(0);
  switchNow();
  switching_ = ended_ = false;
  planned_.clear();
  left_.clear();
}

}  // namespace engine
