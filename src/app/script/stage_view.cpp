#include "app/script/stage_view.h"

#include <algorithm>
#include <functional>

#include "engine/app/stage.h"
#include "engine/core/log.h"
#include "engine/widgets/widgets.h"

namespace play {
namespace {

using engine::Node;

void walkStage(const std::function<void(Node*)>& see) {
  walkVisible(engine::stage().running(), see);
}

// The node's names from the last segment upward. Containers without a name in between do not count.
bool fits(Node* n, std::string_view path) {
  const size_t slash = path.rfind('/');
  if (n->name() != path.substr(slash == path.npos ? 0 : slash + 1)) return false;
  if (slash == path.npos) return true;
  for (Node* up = n->parent(); up; up = up->parent()) {
    if (!up->name().empty()) return fits(up, path.substr(0, slash));
  }
  return false;
}

}  // namespace

Node* seen(std::string_view path) {
  Node* front = nullptr;
  walkStage([&](Node* n) {
    if (fits(n, path)) front = n;
  });
  return front;
}

std::string textOf(const Node* n) {
  if (const auto* label = dynamic_cast<const engine::Label*>(n)) return label->text();
  for (const auto& child : n->children()) {
    if (!child->visible()) continue;
    if (std::string text = textOf(child.get()); !text.empty()) return text;
  }
  return {};
}

std::string describe(const Node* n) {
  const engine::Rect box = n->worldBox();
  std::string line = engine::strf("%s \"%s\" at %.0f,%.0f size %.0f x %.0f", n->name().c_str(), textOf(n).c_str(),
                                  box.x + box.w / 2, box.y + box.h / 2, box.w, box.h);
  if (const auto* widget = dynamic_cast<const engine::Widget*>(n)) {
    if (!widget->enabled()) line += " disabled";
    if (!widget->bright()) line += " dim";
  }
  if (n->opacity() < 255) line += engine::strf(" opacity %d", n->opacity());
  return line;
}

std::vector<std::string> namesOnStage() {
  std::vector<std::string> names;
  walkStage([&](Node* n) {
    if (!n->name().empty()) names.push_back(n->name());
  });
  std::reverse(names.begin(), names.end());
  return names;
}

}  // namespace play
