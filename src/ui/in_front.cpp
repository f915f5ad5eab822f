#include "ui/in_front.h"

#include <algorithm>
#include <set>
#include <string_view>
#include <vector>

#include "engine/app/stage.h"
#include "engine/app/touch.h"
#include "ui/alert_dialog.h"
#include "ui/popup_layer.h"

namespace {
constexpr int kTouch = -1;  // no finger and no mouse has this number
}

void walkVisible(engine::Node* n, const std::function<void(engine::Node*)>& see) {
  if (!n || !n->visible()) return;
  see(n);
  const auto behind = [](const auto& a, const auto& b) { return a->z() < b->z(); };
  const auto* order = &n->children();
  std::vector<engine::RefPtr<engine::Node>> sorted;
  if (!std::is_sorted(order->begin(), order->end(), behind)) {
    sorted = *order;
    std::stable_sort(sorted.begin(), sorted.end(), behind);
    order = &sorted;
  }
  for (const auto& child : *order) walkVisible(child.get(), see);
}

PopupLayer* frontPopup() {
  PopupLayer* front = nullptr;
  walkVisible(engine::stage().running(), [&](engine::Node* n) {
    if (auto* popup = dynamic_cast<PopupLayer*>(n)) front = popup;
  });
  return front;
}

// Without a popup it may be an event's sheet or the lobby's side menu. A machine's own plates are no such thing: their
// "closeBtn" starts or collects something.
bool touchCloseInFront() {
  static const std::set<std::string_view> kCloses{"btnClose",     "closeBtn",  "close", "close_button",
                                                  "btnHelpClose", "cancelBtn", "btnOk"};
  static const std::set<std::string_view> kDeclines{"btnNo", "noBtn"};
  engine::Node* popup = nullptr;
  walkVisible(engine::stage().running(), [&popup](engine::Node* n) {
    if (dynamic_cast<PopupLayer*>(n) || dynamic_cast<AlertDialog*>(n)) popup = n;
  });
  engine::Widget *close = nullptr, *decline = nullptr, *button = nullptr;
  int buttons = 0;
  walkVisible(popup ? popup : engine::stage().running(), [&](engine::Node* n) {
    auto* widget = dynamic_cast<engine::Widget*>(n);
    if (!widget) return;
    if (popup ? kCloses.contains(n->name()) : n->name() == "btnClose") close = widget;
    if (kDeclines.contains(n->name())) decline = widget;
    if (!dynamic_cast<engine::Button*>(n) || !widget->enabled()) return;
    button = widget;
    ++buttons;
  });
  if (popup && !close) close = decline ? decline : buttons == 1 ? button : nullptr;  // to collect, or to agree
  if (!close) return popup != nullptr;
  const engine::Vec2 middle = close->toWorld({close->size().w / 2, close->size().h / 2});
  engine::TouchDispatcher finger;
  finger.began(kTouch, middle);
  finger.ended(kTouch, middle);
  return true;
}
