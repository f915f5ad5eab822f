#pragma once

// Popups by name, for screens that do not know each other's folders. Whoever owns a popup writes one line into the
// table of its folder, and the application registers the tables:
//
//   const std::vector<PopupEntry>& eventPopups() {
//     static const std::vector<PopupEntry> all = {
//         {"settings", [](const PopupArgs&) { return SettingLayer::create(); }},
//         {"support", [](const PopupArgs& a) { return TalkToPiluLayer::create(a.number<int>("from")); }}};
//     return all;
//   }
//
//   openPopup("support", {{"from", 1}}, [this](int result) { … });
//
// `closed` always gets an answer: the popup's result or, when there is no such popup or it cannot be made, 0. It never
// comes inside the call but with the scene's next actions, and not at all once the scene has ended: a caller that goes
// with its scene is never called dead.
#include <concepts>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/nodes/node.h"

class PopupLayer;

class PopupArgs {
 public:
  class Value {
   public:
    template <std::integral T>
    Value(T n) : v_(static_cast<int64_t>(n)) {}
    Value(std::string text) : v_(std::move(text)) {}
    Value(const char* text) : v_(std::string(text)) {}
    Value(engine::Ref* object) : v_(engine::RefPtr<engine::Ref>(object)) {}

   private:
    friend class PopupArgs;
    std::variant<int64_t, std::string, engine::RefPtr<engine::Ref>> v_;
  };

  PopupArgs() = default;
  PopupArgs(std::initializer_list<std::pair<const std::string, Value>> list) : all_(list) {}

  // What is absent or of another kind gives `otherwise`, "" or null.
  template <std::integral T = int64_t>
  T number(std::string_view name, T otherwise = {}) const {
    const int64_t* n = find<int64_t>(name);
    return n ? static_cast<T>(*n) : otherwise;
  }
  std::string text(std::string_view name) const {
    const std::string* t = find<std::string>(name);
    return t ? *t : std::string();
  }
  template <class T>
  T* object(std::string_view name) const {
    const engine::RefPtr<engine::Ref>* o = find<engine::RefPtr<engine::Ref>>(name);
    return o ? dynamic_cast<T*>(o->get()) : nullptr;
  }

 private:
  template <class T>
  const T* find(std::string_view name) const {
    const auto it = all_.find(name);
    return it == all_.end() ? nullptr : std::get_if<T>(&it->second.v_);
  }
  std::map<std::string, Value, std::less<>> all_;
};

struct PopupEntry {
  std::string name;
  std::function<PopupLayer*(const PopupArgs&)> create;  // null: it cannot be made
};
using PopupClosed = std::function<void(int result)>;

void registerPopups(const std::vector<PopupEntry>& table);  // a name known already is replaced

// Made but not shown, for a queue that shows it later. Null and one log line: no such popup, or it cannot be made.
PopupLayer* createPopup(std::string_view name, const PopupArgs& args = {});
// Shown on the current scene. False when there is none.
bool openPopup(std::string_view name, const PopupArgs& args = {}, PopupClosed closed = {});
// The same for a popup that the caller has made; null is a popup that could not be made. `on`: null for the current
// scene.
bool presentPopup(PopupLayer* popup, PopupClosed closed = {}, engine::Node* on = nullptr);
