#include "ui/node_list.h"

#include "engine/core/log.h"

NodeSlot::NodeSlot(std::string_view path, std::function<void()> clicked, Need need)
    : NodeSlot(
          path, [f = std::move(clicked)](engine::Widget*) { f(); }, need) {}

NodeSlot::NodeSlot(std::string_view path, std::function<void(engine::Widget*)> clicked, Need need)
    : path_(path), need_(need) {
  take_ = [f = std::move(clicked)](engine::Node* n) {
    auto* widget = dynamic_cast<engine::Widget*>(n);
    if (widget) widget->onClick(f);
    return widget != nullptr;
  };
}

bool findNodes(engine::Node* root, std::string_view screen, std::initializer_list<NodeSlot> slots) {
  bool whole = root != nullptr;
  for (const NodeSlot& s : slots) {
    if (s.take_(root ? root->find(s.path_) : nullptr) || s.need_ == NodeSlot::Optional) continue;
    engine::logf("%.*s: no usable node \"%.*s\"", static_cast<int>(screen.size()), screen.data(),
                 static_cast<int>(s.path_.size()), s.path_.data());
    whole = false;
  }
  return whole;
}
