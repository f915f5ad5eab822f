// Who listens to which event, in order of registration.
#include "engine/core/event.h"

#include <map>
#include <utility>
#include <vector>

#include "engine/core/ref.h"

namespace engine {

struct Listeners::State {
  struct Ear {
    std::shared_ptr<State> set;
    std::string name;
    EventFn hear;
    int running = 0;  // how many calls deep
    bool gone = false;
  };
  using Row = std::vector<std::shared_ptr<Ear>>;
  struct All {
    std::map<std::string, Row, std::less<>> byName;  // rows stay, so that a running dispatch can lean on them
    int depth = 0;
    bool untidy = false;
  };
  static All& all() {
    static auto& a = *new All;  // services may outlive the game's end
    return a;
  }

  void drop(const std::shared_ptr<Ear>& ear) {
    std::erase(ears, ear);
    ear->gone = true;
    if (all().depth > 0) {
      all().untidy = true;
    } else {
      std::erase(all().byName.find(ear->name)->second, ear);
    }
    // What the function holds goes now, unless it is the one being called.
    if (ear->running == 0) EventFn(std::move(ear->hear));
  }

  Ref* owner = nullptr;
  Row ears;
  bool deaf = false;
};

void dispatch(Event& e) {
  auto& all = Listeners::State::all();
  const auto found = all.byName.find(e.name());
  if (found == all.byName.end()) return;
  auto& row = found->second;
  ++all.depth;
  const size_t count = row.size();  // who comes now does not hear this one
  for (size_t i = 0; i < count; ++i) {
    const auto ear = row[i];
    if (ear->gone || ear->set->deaf) continue;
    const RefPtr<Ref> keep(ear->set->owner);
    ++ear->running;
    ear->hear(e);
    if (--ear->running == 0 && ear->gone) EventFn(std::move(ear->hear));
  }
  if (--all.depth > 0 || !std::exchange(all.untidy, false)) return;
  for (auto& [name, ears] : all.byName) std::erase_if(ears, [](const auto& ear) { return ear->gone; });
}

Listeners::Listeners() : state_(std::make_shared<State>()) {}

Listeners::~Listeners() {
  clear();
  state_->owner = nullptr;
}

void Listeners::on(std::string name, EventFn f) {
  if (!f) return;
  auto ear = std::make_shared<State::Ear>();
  ear->set = state_;
  ear->name = std::move(name);
  ear->hear = std::move(f);
  state_->ears.push_back(ear);
  State::all().byName[ear->name].push_back(ear);
}

void Listeners::clear() {
  const auto state = state_;
  while (!state->ears.empty()) state->drop(std::shared_ptr(state->ears.back()));
}

void Listeners::bind(Ref* owner) {
  state_->owner = owner;
}

void Listeners::setDeaf(bool on) {
  state_->deaf = on;
}

}  // namespace engine
