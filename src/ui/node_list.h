#pragma once

// What a screen needs of its scene file, said once:
//
//   findNodes(root, "inbox", {{"board/title", title_},                        // a member that gets the node
//                             {"btnClose", [this] { closePopup(); }},         // a widget and what a click does
//                             {"badge", badge_, NodeSlot::Optional}});        // null when it is not there
//
// False when a needed node is missing or of another kind; the log names every such node.
#include <functional>
#include <initializer_list>
#include <string_view>

#include "engine/widgets/widgets.h"

class NodeSlot {
 public:
  enum Need { Required, Optional };

  template <class T>
  NodeSlot(std::string_view path, T*& into, Need need = Required) : path_(path), need_(need) {
    take_ = [&into](engine::Node* n) { return (into = dynamic_cast<T*>(n)) != nullptr; };
  }
  NodeSlot(std::string_view path, std::function<void()> clicked, Need need = Required);
  NodeSlot(std::string_view path, std::function<void(engine::Widget*)> clicked, Need need = Required);

 private:
  friend bool findNodes(engine::Node* root, std::string_view screen, std::initializer_list<NodeSlot> slots);

  std::string_view path_;  // "a/b/c" from the root
  Need need_;
  std::function<bool(engine::Node*)> take_;  // also told when there is no such node; false: not what is needed
};

bool findNodes(engine::Node* root, std::string_view screen, std::initializer_list<NodeSlot> slots);
