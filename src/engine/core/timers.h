#pragma once

// Keyed timers. Every node has a set that runs while the node is on stage; services hold their own.
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Ref;

class Timers {
 public:
  using Fn = std::function<void(float elapsed)>;
  static constexpr int kForever = 0;
  Timers();
  ~Timers();  // cancels all
  Timers(const Timers&) = delete;
  Timers& operator=(const Timers&) = delete;
  void every(std::string key, float interval, Fn f, float first = 0, int calls = kForever);
  void once(std::string key, float delay, Fn f);
  bool has(std::string_view key) const;
  void cancel(std::string_view key);  // unknown key: nothing
  void cancelAll();

  // For the loop: the fourth step of the frame, and the end of a game.
  static void stepAll();
  static void cancelEverywhere();

 private:
  friend class Node;
  struct State;
  void bind(Ref* owner);    // kept alive while one of its timers is called
  void setHalted(bool on);  // time stands still
  std::shared_ptr<State> state_;
};

}  // namespace engine
