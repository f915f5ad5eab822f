#pragma once

// What only few nodes have: timers, listeners, hooks. Made when first needed, so that plain nodes stay small.
#include <functional>
#include <memory>
#include <vector>

#include "engine/nodes/node.h"

namespace engine {

struct RawTouch {
  int id = 0;
  TouchListener listener{};
  bool gone = false;
};

struct Node::Work {
  explicit Work(Node* owner) {
    timers.bind(owner);
    updates.bind(owner);
    listeners.bind(owner);
    keys.bind(owner);
  }
  Timers timers, updates;
  Listeners listeners, keys;
  std::vector<std::shared_ptr<RawTouch>> touches;
  std::function<void()> onEnter, onExit;
  int lastTouch = 0;
  bool muted = false;  // by pauseEvents
};

// Keys travel as an event that no game code can raise by accident.
inline constexpr const char* kKeyEvent = "\x01key";

}  // namespace engine
