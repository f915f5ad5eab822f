#include "slot/core/features/step_chain.h"

#include "engine/anim/action.h"
#include "slot/core/machine/clip.h"
#include "slot/core/machine/slot_machine.h"
#include "slot/core/model/slot_spin_data.h"

namespace act = engine::act;

Done once(std::function<void()> f) {
  auto kept = std::make_shared<std::function<void()>>(std::move(f));
  return [kept] {
    if (const std::function<void()> f = std::exchange(*kept, nullptr)) f();
  };
}

struct StepChain::State {
  struct Link {
    float wait = 0;
    std::function<void()> call{};
    std::function<void(Done)> until{};
  };

  engine::Weak<SlotMachine> machine;
  engine::RefPtr<SlotSpinData> spin;  // closures of the chain point into it
  std::vector<Link> links{};
  size_t next = 0;
  engine::RefPtr<engine::Node> node{};
  std::function<void()> end{};

  // Up to the next link that decides itself when it is over. All waits before it are one action, so that their sum
  // keeps to the frame.
  static void run(const std::shared_ptr<State>& s) {
    std::vector<engine::ActionPtr> actions;
    while (s->machine && s->next < s->links.size()) {
      const Link& link = s->links[s->next];
      if (link.until && !actions.empty()) break;
      ++s->next;
      if (link.until) return link.until(once([s] { run(s); }));
      if (link.wait > 0)
        actions.push_back(act::delay(link.wait));
      else if (!actions.empty())
        actions.push_back(act::call(link.call));
      else
        link.call();
    }
    if (!s->machine) return;
    if (actions.empty()) return finish(*s);
    actions.push_back(act::call([s] { run(s); }));
    stage(*s).run(engine::act::seq(std::move(actions)));
  }

  static engine::Node& stage(State& s) {
    if (!s.node) {
      s.node = engine::Node::create();
      s.machine->add(s.node.get());
    }
    return *s.node;
  }

  static void finish(State& s) {
    if (s.node) s.node->removeFromParent();
    if (const std::function<void()> f = std::exchange(s.end, nullptr)) f();
  }
};

StepChain::StepChain(SlotMachine& machine) : state_(std::make_shared<State>()) {
  state_->machine = &machine;
  state_->spin = machine.currentSpin();
}

StepChain& StepChain::wait(float seconds) {
  if (seconds > 0) state_->links.push_back({.wait = seconds});
  return *this;
}

StepChain& StepChain::call(std::function<void()> f) {
  if (f) state_->links.push_back({.call = std::move(f)});
  return *this;
}

StepChain& StepChain::until(std::function<void(Done)> f) {
  if (f) state_->links.push_back({.until = std::move(f)});
  return *this;
}

StepChain& StepChain::play(engine::Node* on, const Clip& clip) {
  if (clip.loop) return call([on, clip] { playClip(on, clip); });
  return until([on, clip](Done done) { playClip(on, clip, std::move(done)); });
}

StepChain& StepChain::popup(const PopupSpec& spec, engine::Node* layer) {
  return until(
      [machine = state_->machine, spec, layer](Done done) { machine->popups.show(spec, layer, std::move(done)); });
}

StepChain& StepChain::popup(Popup popup) {
  return until([machine = state_->machine, popup](Done done) { machine->popups.show(popup, std::move(done)); });
}

StepChain& StepChain::each(std::vector<int> cells, float seconds, std::function<void(int)> f) {
  for (const int cell : cells) call([f, cell] { f(cell); }).wait(seconds);
  return *this;
}

bool StepChain::empty() const {
  return state_->links.empty();
}

void StepChain::start(std::function<void()> end) {
  state_->end = std::move(end);
  State::run(state_);
}

Done StepChain::stopper() const {
  return [weak = std::weak_ptr(state_)] {
    const std::shared_ptr<State> s = weak.lock();
    if (!s) return;
    s->next = s->links.size();
    s->end = nullptr;
    if (s->node) s->node->stopActions();
    State::finish(*s);
  };
}
