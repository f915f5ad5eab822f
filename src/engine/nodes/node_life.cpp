// A node's life on stage and the work bound to it: actions, timers, listeners.
#include "engine/anim/action.h"
#include "engine/nodes/node.h"
#include "engine/nodes/node_work.h"
#include "engine/widgets/widgets.h"

namespace engine {

Node::Work& Node::work() {
  if (!work_) {
    work_ = std::make_unique<Work>(this);
    // New work must take over the node's present state, or timers of a node off stage would start
    // running.
    wake();
  }
  return *work_;
}

// Passes the node's state on to all that is bound to it, so it has to be called after each change
// of onStage_, paused_ or muted. Pausing halts actions, timers and updates, but listeners and keys
// still hear.
void Node::wake() {
  const bool running = onStage_ && !paused_;
  if (acted_) actionRunner().setPaused(this, !running);
  if (!work_) return;
  work_->timers.setHalted(!running);
  work_->updates.setHalted(!running);
  work_->listeners.setDeaf(!onStage_ || work_->muted);
  work_->keys.setDeaf(!onStage_);
}

// The flags are set and work is woken before the hook runs, so the hook finds the node on stage. A
// pause from before does not survive entering.
void Node::enter() {
  onStage_ = true;
  paused_ = false;
  wake();
  if (work_ && work_->onEnter) std::function<void()>(work_->onEnter)();  // a copy: the hook may replace itself
  // Hooks may add and remove; a child that came in by a hook has entered already.
  const auto all = children_;
  // The conditions are tested anew for each child, because an earlier hook may have taken this
  // node off stage or moved the child.
  for (const auto& c : all)
    if (onStage_ && c->parent_ == this && !c->onStage_) c->enter();
}

// Work is only halted here, so a node that comes back goes on with its actions; cleanup() is what
// drops them.
void Node::exit() {
  onStage_ = false;
  wake();
  if (work_ && work_->onExit) std::function<void()>(work_->onExit)();
  const auto all = children_;
  for (const auto& c : all)
    if (!onStage_ && c->parent_ == this && c->onStage_) c->exit();
}

// Event listeners, keys, touches and hooks stay, unlike actions and timers.
void Node::cleanup() {
  if (std::exchange(acted_, false)) actionRunner().forget(this);
  if (!work_) return;
  work_->timers.cancelAll();
  work_->updates.cancelAll();
}

void Node::cleanTree() {
  cleanup();
  const auto all = children_;
  for (const auto& c : all) c->cleanTree();
}

void Node::setOnEnter(std::function<void()> f) {
  work().onEnter = std::move(f);
}

void Node::setOnExit(std::function<void()> f) {
  work().onExit = std::move(f);
}

void Node::pause() {
  paused_ = true;
  wake();
}

void Node::resume() {
  paused_ = false;
  wake();
}

void Node::run(const ActionPtr& a) {
  if (!a) return;
  acted_ = true;
  actionRunner().run(this, a);
  // An action started off stage or during a pause must wait for the next wake().
  actionRunner().setPaused(this, !onStage_ || paused_);
}

void Node::stopActions() {
  if (acted_) actionRunner().stopAll(this);
}

int Node::runningActions() const {
  return acted_ ? actionRunner().count(this) : 0;
}

Timers& Node::timers() {
  return work().timers;
}

void Node::startUpdate() {
  // A second call adds no second timer. update() receives the fixed kStep, not the time that the
  // timer passes.
  if (!work().updates.has("")) work().updates.every("", 0, [this](float) { update(kStep); });
}

void Node::stopUpdate() {
  if (work_) work_->updates.cancelAll();
}

void Node::on(std::string event, EventFn f) {
  work().listeners.on(std::move(event), std::move(f));
}

void Node::pauseEvents() {
  // The flag lives in Work, so it outlasts leaving and entering the stage. Keys are not muted by
  // it.
  work().muted = true;
  wake();
}

void Node::resumeEvents() {
  work().muted = false;
  wake();
}

int Node::listenTouch(TouchListener l) {
  // Shared, so that a holder of the pointer can still read `gone` after the entry has left the
  // list.
  auto t = std::make_shared<RawTouch>();
  t->id = ++work().lastTouch;
  t->listener = std::move(l);
  work().touches.push_back(t);
  return t->id;
}

void Node::unlistenTouch(int id) {
  if (!work_) return;
  // The single = is meant: it marks the matching entry and yields true, which also erases it.
  std::erase_if(work_->touches, [id](const auto& t) { return t->id == id && (t->gone = true); });
}

void Node::onKey(std::function<void(Key)> f) {
  // The old handler goes in any case, so an empty function just removes it.
  work().keys.clear();
  if (f) work().keys.on(kKeyEvent, [f = std::move(f)](Event& e) { f(*e.data<Key>()); });
}

void setVisible(Node* n, bool on) {
  if (n) n->setVisible(on);
}

void setText(Node* label, std::string_view text) {
  // A node that is not a Label is passed over silently.
  if (auto* l = dynamic_cast<Label*>(label)) l->setText(text);
}

void run(Node* n, const ActionPtr& a) {
  if (n) n->run(a);
}

void stop(Node* n) {
  if (n) n->stopActions();
}

}  // namespace engine
