// Lets every running action make its step. Callbacks may do anything meanwhile: stop or start actions, remove their
// node, switch the scene. So slots are emptied but never erased while somebody walks over them, and rows go only
// after the pass.
#include <algorithm>

#include "engine/anim/action.h"

namespace engine {

ActionRunner& actionRunner() {
  static ActionRunner* runner = new ActionRunner;  // never destroyed: nodes in other statics may die later
  return *runner;
}

ActionRunner::Row* ActionRunner::rowOf(const Node* n) const {
  const auto it = index_.find(n);
  return it == index_.end() ? nullptr : it->second;
}

void ActionRunner::tidy(Row& row) {
  if (row.busy == 0) std::erase_if(row.slots, [](const Slot& s) { return !s.action; });
}

void ActionRunner::run(Node* n, const ActionPtr& a) {
  if (!n || !a) return;
  const ActionPtr keep = a;  // the caller's pointer may be one of our own slots
  if (Row* old = rowOf(keep->target())) {
    for (Slot& s : old->slots) {
      if (s.action == keep) s.action = nullptr;
    }
    tidy(*old);
  }
  Row* row = rowOf(n);
  if (!row) {
    rows_.push_back(std::make_unique<Row>());
    row = index_[n] = rows_.back().get();
    row->node = n;
    row->paused = !n->onStage() || n->paused();
  }
  row->slots.push_back({keep, pass_});
  keep->begin(n);
}

void ActionRunner::stopAll(Node* n) {
  Row* row = rowOf(n);
  if (!row) return;
  ++row->busy;
  const size_t count = row->slots.size();  // what halt() starts survives
  for (size_t i = 0; i < count; ++i) {
    const ActionPtr a = std::move(row->slots[i].action);
    if (!a) continue;
    const unsigned turn = ++a->turn_;
    a->halt();
    if (a->turn_ == turn) a->drop();
  }
  --row->busy;
  tidy(*row);
}

void ActionRunner::forget(Node* n) {
  Row* row = rowOf(n);
  if (!row) return;
  index_.erase(n);
  row->node = nullptr;
  ++row->busy;  // what the actions hold dies with them, and that may lead back here
  for (size_t i = 0; i < row->slots.size(); ++i) {
    const ActionPtr a = std::move(row->slots[i].action);
    if (a) a->drop();
  }
  --row->busy;
}

void ActionRunner::setPaused(Node* n, bool on) {
  Row* row = rowOf(n);
  if (!row || row->paused == on) return;
  row->paused = on;
  row->woken = pass_;
}

int ActionRunner::count(const Node* n) const {
  const Row* row = rowOf(n);
  if (!row) return 0;
  return static_cast<int>(std::count_if(row->slots.begin(), row->slots.end(), [](const Slot& s) { return s.action; }));
}

void ActionRunner::stepRow(Row& row, float dt) {
  const RefPtr<Node> keep = row.node;
  ++row.busy;
  const size_t count = row.slots.size();
  for (size_t i = 0; i < count && row.node && !row.paused; ++i) {
    if (!row.slots[i].action || row.slots[i].pass == pass_) continue;
    const ActionPtr a = row.slots[i].action;
    const unsigned turn = a->turn_;
    double time = dt;
    if (!a->step(time) || a->turn_ != turn) continue;
    row.slots[i].action = nullptr;
    a->drop();
  }
  --row.busy;
  tidy(row);
}

void ActionRunner::step(float dt) {
  if (stepping_) return;
  stepping_ = true;
  ++pass_;
  const size_t count = rows_.size();  // what starts in this pass begins with the next one
  for (size_t i = 0; i < count; ++i) {
    Row& row = *rows_[i];
    if (row.node && !row.paused && row.woken != pass_) stepRow(row, dt);
  }
  std::erase_if(rows_, [this](const std::unique_ptr<Row>& row) {
    if (row->node && !row->slots.empty()) return false;
    if (row->node) index_.erase(row->node);
    return true;
  });
  stepping_ = false;
}

void ActionRunner::clear() {
  while (!index_.empty()) forget(index_.begin()->second->node);
  if (!stepping_) rows_.clear();
}

}  // namespace engine
