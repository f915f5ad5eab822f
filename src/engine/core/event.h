#pragma once

// Named events, synchronous, with an optional typed payload; and what a touch on the screen looks like.
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

#include "engine/core/types.h"

namespace engine {

class Ref;

class Event {
 public:
  Event(std::string_view name, void* data, const std::type_info* type) : name_(name), data_(data), type_(type) {}
  const std::string& name() const { return name_; }
  template <class T>
  T* data() const {  // null: nothing sent, or another type
    return type_ && *type_ == typeid(T) ? static_cast<T*>(data_) : nullptr;
  }

 private:
  std::string name_;
  void* data_ = nullptr;
  const std::type_info* type_ = nullptr;
};

using EventFn = std::function<void(Event&)>;

void dispatch(Event& e);
inline void raise(std::string_view name) {
  Event e(name, nullptr, nullptr);
  dispatch(e);
}
template <class T>
void raise(std::string_view name, T& data) {  // data lives during the call only
  Event e(name, &data, &typeid(T));
  dispatch(e);
}

// For services; nodes use Node::on.
class Listeners {
 public:
  Listeners();
  ~Listeners();  // removes all
  Listeners(const Listeners&) = delete;
  Listeners& operator=(const Listeners&) = delete;
  void on(std::string name, EventFn f);
  void clear();

 private:
  friend class Node;
  friend void dispatch(Event& e);
  struct State;
  void bind(Ref* owner);  // kept alive while one of its listeners is called
  void setDeaf(bool on);
  std::shared_ptr<State> state_;
};

struct TouchInfo {  // world points; one touch
  int id = 0;
  Vec2 pos, start;
  bool again = false;  // the rest of a double click
};

struct TouchListener {
  std::function<bool(const TouchInfo&)> began{};  // true: the touch is mine to its end
  std::function<void(const TouchInfo&)> moved{}, ended{}, cancelled{};
  bool swallow = true;
};

}  // namespace engine
