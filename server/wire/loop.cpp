#include "server/wire/loop.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <array>

namespace server {

Loop::Loop() : poll_(epoll_create1(EPOLL_CLOEXEC)), wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  epoll_event e{EPOLLIN, {.fd = wake_}};
  epoll_ctl(poll_, EPOLL_CTL_ADD, wake_, &e);
}

Loop::~Loop() {
  close(wake_);
  close(poll_);
}

void Loop::watch(int fd, uint32_t events, Ready ready) {
  watched_[fd] = std::make_shared<Ready>(std::move(ready));
  epoll_event e{events, {.fd = fd}};
  epoll_ctl(poll_, EPOLL_CTL_ADD, fd, &e);
}

void Loop::change(int fd, uint32_t events) {
  epoll_event e{events, {.fd = fd}};
  epoll_ctl(poll_, EPOLL_CTL_MOD, fd, &e);
}

void Loop::forget(int fd) {
  epoll_ctl(poll_, EPOLL_CTL_DEL, fd, nullptr);
  watched_.erase(fd);
}

void Loop::after(int ms, std::function<void()> what) {
  timers_.emplace(Clock::now() + std::chrono::milliseconds(ms), std::move(what));
}

int Loop::untilNextTimer() const {
  if (timers_.empty()) return -1;
  const auto left = std::chrono::ceil<std::chrono::milliseconds>(timers_.begin()->first - Clock::now()).count();
  return static_cast<int>(std::clamp<int64_t>(left, 0, 60000));
}

void Loop::runTimers() {
  const auto now = Clock::now();
  while (!timers_.empty() && timers_.begin()->first <= now) {
    const auto what = std::move(timers_.begin()->second);
    timers_.erase(timers_.begin());
    what();
  }
}

void Loop::run(const std::function<void()>& roundEnded) {
  std::array<epoll_event, 256> events;
  for (bool stopped = false; !stopped;) {
    const int count = epoll_wait(poll_, events.data(), static_cast<int>(events.size()), untilNextTimer());
    for (int i = 0; i < count; ++i) {
      const epoll_event& e = events[static_cast<size_t>(i)];
      uint64_t signals = 0;
      if (e.data.fd == wake_) stopped = read(wake_, &signals, sizeof signals) > 0;
      const auto found = watched_.find(e.data.fd);
      if (found == watched_.end()) continue;  // closed earlier in this round
      const std::shared_ptr<Ready> ready = found->second;
      (*ready)(e.events);
    }
    runTimers();
    roundEnded();
  }
}

void Loop::stop() {
  const uint64_t one = 1;
  [[maybe_unused]] const ssize_t written = write(wake_, &one, sizeof one);
}

}  // namespace server
