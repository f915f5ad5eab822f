// What any thread may ask of the loop: the time, the main thread, its queue.
#include "engine/app/app.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/app/haste.h"
#include "engine/app/loop.h"

namespace engine {
namespace {

struct Shared {
  std::mutex lock;
  std::condition_variable news;  // a function came, or the last exchange closed
  std::vector<std::function<void()>> queue;
  int pending = 0;
  int hasty = 0;  // frames of waiting that are still to be played fast
  std::atomic<int64_t> savedUs{0};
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
    if (waitWhilePending && s.pending > 0) {
      constexpr std::chrono::microseconds kFrame{16667};
      const auto wait = s.hasty > 0 ? kFrame / kHaste : kFrame;
      const bool news = s.news.wait_for(hold, wait, [&s] { return !s.queue.empty() || s.pending == 0; });
      if (!news && s.hasty > 0) {
        --s.hasty;
        s.savedUs += (kFrame - wait).count();
      }
    }
    now.swap(s.queue);
  }
  for (auto& f : now) std::exchange(f, nullptr)();  // what it holds goes with its call
}

void hastenWaiting(double seconds) {
  const std::lock_guard hold(shared().lock);
  shared().hasty = static_cast<int>(seconds / kStep);
}

int64_t hastenedMs() {
  return shared().savedUs / 1000;
}

void clearMainQueue() {
  hastenWaiting(0);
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
