#pragma once

// One thread that waits for many connections and timers.
#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <unordered_map>

namespace server {

class Loop {
 public:
  using Ready = std::function<void(uint32_t events)>;  // EPOLLIN, EPOLLOUT ...

  Loop();
  ~Loop();
  Loop(const Loop&) = delete;

  void watch(int fd, uint32_t events, Ready ready);
  void change(int fd, uint32_t events);
  void forget(int fd);
  void after(int ms, std::function<void()> what);

  // Until `stop`. After each round of events and timers comes `roundEnded`.
  void run(const std::function<void()>& roundEnded);
  void stop();  // any thread, signal handlers too

 private:
  using Clock = std::chrono::steady_clock;
  int untilNextTimer() const;
  void runTimers();

  int poll_, wake_;
  std::unordered_map<int, std::shared_ptr<Ready>> watched_;
  std::multimap<Clock::time_point, std::function<void()>> timers_;
};

}  // namespace server
