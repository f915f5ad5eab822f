// All timers of the game in one list, so that they are called in the order they were set.
#include "engine/core/timers.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/ref.h"

namespace engine {
namespace {

constexpr double kFrame = 1.0 / 60;
constexpr double kTolerance = 1e-4;  // a delay written with a few digits still ends on its frame

double span(float seconds) {
  return seconds > 0 ? seconds : 0;
}  // also for what is not a number

}  // namespace

struct Timers::State {
  struct Timer {
    std::shared_ptr<State> set;
    std::string key;
    Fn call;
    double interval = 0, time = 0, due = 0, last = 0;
    int left = kForever;
    bool running = false, gone = false;
  };
  struct All {
    std::vector<std::shared_ptr<Timer>> timers;
    int64_t pass = 0;
    bool stepping = false, untidy = false;
  };
  static All& all() {
    static auto& a = *new All;  // services may outlive the game's end
    return a;
  }

  std::shared_ptr<Timer> find(std::string_view key) const {
    for (const auto& t : timers)
      if (t->key == key) return t;
    return nullptr;
  }
  void drop(const std::shared_ptr<Timer>& t) {
    std::erase(timers, t);
    t->gone = all().untidy = true;
    // What the function holds goes now, unless it is the one being called.
    if (!t->running) Fn(std::move(t->call));
  }
  static void step(std::shared_ptr<Timer> t);

  Ref* owner = nullptr;
  std::vector<std::shared_ptr<Timer>> timers;
  int64_t from = 0;  // the first pass that counts
  bool halted = false;
};

void Timers::State::step(std::shared_ptr<Timer> t) {
  const RefPtr<Ref> keep(t->set->owner);
  const auto elapsed = static_cast<float>(t->time - t->last);
  t->last = t->time;
  t->due = std::max(t->due + t->interval, t->time);
  t->running = true;
  if (t->left != kForever && --t->left == 0) t->set->drop(t);
  t->call(elapsed);
  t->running = false;
  if (t->gone) Fn(std::move(t->call));
}

Timers::Timers() : state_(std::make_shared<State>()) {}

Timers::~Timers() {
  cancelAll();
  state_->owner = nullptr;
}

void Timers::every(std::string key, float interval, Fn f, float first, int calls) {
  if (!f) return;
  cancel(key);
  auto t = std::make_shared<State::Timer>();
  t->set = state_;
  t->key = std::move(key);
  t->call = std::move(f);
  t->interval = span(interval);
  t->due = first > 0 ? span(first) : t->interval;
  t->left = std::max(calls, kForever);
  state_->timers.push_back(t);
  State::all().timers.push_back(std::move(t));
}

void Timers::once(std::string key, float delay, Fn f) {
  every(std::move(key), 0, std::move(f), delay, 1);
}

bool Timers::has(std::string_view key) const {
  return state_->find(key) != nullptr;
}

void Timers::cancel(std::string_view key) {
  const auto state = state_;
  if (const auto t = state->find(key)) state->drop(t);
}

void Timers::cancelAll() {
  const auto state = state_;
  while (!state->timers.empty()) state->drop(std::shared_ptr(state->timers.back()));
}

void Timers::stepAll() {
  auto& all = State::all();
  ++all.pass;
  all.stepping = true;
  const size_t count = all.timers.size();  // what is set from now on begins in the next frame
  for (size_t i = 0; i < count; ++i) {
    State::Timer& t = *all.timers[i];
    if (t.gone || t.set->halted || t.set->from > all.pass) continue;
    t.time += kFrame;
    if (t.time + kTolerance >= t.due) State::step(all.timers[i]);
  }
  all.stepping = false;
  if (!std::exchange(all.untidy, false)) return;
  std::erase_if(all.timers, [](const auto& t) { return t->gone; });
}

void Timers::cancelEverywhere() {
  auto& all = State::all();
  for (size_t i = 0; i < all.timers.size(); ++i) {
    const auto t = all.timers[i];
    if (!t->gone) t->set->drop(t);
  }
  all.timers.clear();
}

void Timers::bind(Ref* owner) {
  state_->owner = owner;
}

void Timers::setHalted(bool on) {
  if (state_->halted && !on) state_->from = State::all().pass + (State::all().stepping ? 1 : 0);
  state_->halted = on;
}

}  // namespace engine
