// What any thread may ask of the loop: the time, the main thread, its queue.
#include "engine/app/app.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/app/loop.h"

namespace engine {
namespace {

struct Shared {
  std::mutex lock;
  std::condition_variable news;  // a function came, or the last exchange closed
  std::vector<std::function<void()>> queue;
  int pending = 0;
  std::shared_ptr<Clock> clock;
  std::atomic<int64_t> moved{0};
  std::atomic<std::thread::id> main{std::this_thread::get_id()};
};

Shared& shared() {
  static auto& s = *new Shared;  // worker threads may outlive the game's end
  return s;
}

const Shared& early = shared();  // until a loop runs, the thread that starts the program is the main one

}  // namespace

int64_t nowMs() {
  std::shared_ptr<Clock> clock;
  {
    const std::lock_guard hold(shared().lock);
    clock = shared().clock;
  }
  using std::chrono::system_clock;
  const int64_t now =
      clock ? clock->ms()
            : std::chrono::duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count();
  return now + shared().moved;
}

void setClock(std::shared_ptr<Clock> c) {
  const std::lock_guard hold(shared().lock);
  shared().clock.swap(c);
  shared().moved = 0;
}

void moveClock(int64_t ms) {
  shared().moved += ms;
}

void becomeMainThread() {
  shared().main = std::this_thread::get_id();
}

bool isMainThread() {
  return early.main == std::this_thread::get_id();
}

void onMain(std::function<void()> f) {
  if (!f) return;
  {
    const std::lock_guard hold(shared().lock);
    shared().queue.push_back(std::move(f));
  }
  shared().news.notify_all();
}

void runMainQueue(bool waitWhilePending) {
  auto& s = shared();
  std::vector<std::function<void()>> now;
  {
    std::unique_lock hold(s.lock);
    if (waitWhilePending && s.pending > 0)
      s.news.wait_for(hold, std::chrono::microseconds(16667), [&s] { return !s.queue.empty() || s.pending == 0; });
    now.swap(s.queue);
  }
  for (auto& f : now) std::exchange(f, nullptr)();  // what it holds goes with its call
}

void clearMainQueue() {
  std::vector<std::function<void()>> gone;  // destroyed outside the lock: destructors may queue again
  const std::lock_guard hold(shared().lock);
  gone.swap(shared().queue);
}

Pending::Pending() {
  const std::lock_guard hold(shared().lock);
  ++shared().pending;
}

Pending::~Pending() {
  {
    const std::lock_guard hold(shared().lock);
    --shared().pending;
  }
  shared().news.notify_all();
}

}  // namespace engine
