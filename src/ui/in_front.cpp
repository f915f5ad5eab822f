#include "ui/in_front.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/action.h"
#include "engine/app/stage.h"
#include "engine/app/touch.h"
#include "ui/alert_dialog.h"
#include "ui/popup_layer.h"

namespace act = engine::act;

namespace {

constexpr int kTouch = -1;  // no finger and no mouse has this number

// What the back key presses, by what is left of a button's name without "btn" and "button". The first row that has a
// visible button counts: it closes, it says no, or it takes what is given and goes on. In a box of two answers the
// second is the way out.
constexpr std::array<std::array<std::string_view, 7>, 3> kAnswers{
    {{"close", "helpclose"},
     {"no", "later", "cancel", "2"},
     {"ok", "good", "collect", "claim", "continue", "play", "playnow"}}};
constexpr std::string_view kOnly = "1";

std::string answerOf(const engine::Node& button) {
  std::string name;
  for (const char c : button.name()) {
    if (c != '_') name += static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  }
  for (const std::string_view what : {"button", "btn"}) {
    if (const size_t at = name.find(what); at != name.npos) return name.erase(at, what.size());
  }
  return name;
}

PopupLayer* asPopup(engine::Node* n) {
  return dynamic_cast<InPlaceOfView*>(n) ? nullptr : dynamic_cast<PopupLayer*>(n);
}

// An ad, or the dark behind a sheet.
bool takesEveryTouch(const engine::Node& n) {
  const auto* widget = dynamic_cast<const engine::Widget*>(&n);
  if (!widget || !widget->touchable()) return false;
  const engine::Size screen = engine::stage().design();
  const engine::Vec2 low = n.toWorld({}), high = n.toWorld({n.size().w, n.size().h});
  return low.x <= 0 && low.y <= 0 && high.x >= screen.w && high.y >= screen.h;
}

}  // namespace

engine::Node* inFront() {
  engine::Node *front = nullptr, *popup = nullptr;
  walkVisible(engine::stage().running(), [&](engine::Node* n) {
    if (asPopup(n) || dynamic_cast<AlertDialog*>(n)) {
      front = popup = n;
    } else if (takesEveryTouch(*n)) {
      for (const engine::Node* holder = n->parent(); holder; holder = holder->parent()) {
        if (holder == popup) return;  // its own dark
      }
      front = n->children().empty() ? n->parent() : n;
    }
  });
  return front;
}

namespace {

engine::Widget* wayOut(engine::Node* front) {
  std::array<engine::Widget*, kAnswers.size()> found{};
  engine::Widget* only = nullptr;
  walkVisible(front, [&](engine::Node* n) {
    auto* widget = dynamic_cast<engine::Widget*>(n);
    if (!widget || !widget->touchable() || !widget->enabled()) return;
    const std::string answer = answerOf(*n);
    for (size_t i = 0; i < kAnswers.size(); ++i) {
      if (!answer.empty() && std::ranges::count(kAnswers[i], answer) > 0) found[i] = widget;
    }
    if (answer == kOnly) only = widget;
  });
  const auto first = std::ranges::find_if(found, [](const engine::Widget* w) { return w != nullptr; });
  return first == found.end() ? only : *first;
}

bool isWithin(const engine::Node* n, const engine::Node* room) {
  while (n && n != room) n = n->parent();
  return room && n;
}

void touch(const engine::Widget& button) {
  const engine::Vec2 middle = button.toWorld({button.size().w / 2, button.size().h / 2});
  engine::TouchDispatcher finger;
  finger.began(kTouch, middle);
  finger.ended(kTouch, middle);
}

// The lobby's side menu is no sheet: what lies beside it takes touches.
engine::Widget* menuClose() {
  engine::Widget* close = nullptr;
  walkVisible(engine::stage().running(), [&](engine::Node* n) {
    if (auto* widget = dynamic_cast<engine::Widget*>(n); widget && n->name() == "btnClose") close = widget;
  });
  return close;
}

}  // namespace

bool popupOpens() {
  bool opens = false;
  walkVisible(engine::stage().running(), [&](engine::Node* n) {
    for (const auto& child : n->children()) {
      auto* popup = dynamic_cast<PopupLayer*>(child.get());
      opens |= popup && !popup->visible() && !popup->getInitComplete() && popup->runningActions() > 0;
    }
  });
  return opens;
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
    if (PopupLayer* popup = asPopup(n)) front = popup;
  });
  return front;
}

void afterPopups(engine::Node* node, const std::function<void()>& f) {
  constexpr float kLook = 0.2f;  // seconds
  if (!frontPopup() && !popupOpens()) return f();
  engine::run(node, act::seq({act::delay(kLook), act::call([node, f] { afterPopups(node, f); })}));
}

bool pressOnly(engine::Node* sheet) {
  const engine::Button* only = nullptr;
  int buttons = 0;
  walkVisible(sheet, [&](engine::Node* n) {
    const auto* button = dynamic_cast<engine::Button*>(n);
    if (!button || !button->touchable() || !button->enabled()) return;
    only = button;
    ++buttons;
  });
  if (buttons == 1) touch(*only);
  return buttons == 1;
}

bool pressWayOut(engine::Node* sheet) {
  const engine::Widget* button = wayOut(sheet);
  if (button) touch(*button);
  return button;
}

bool playsInFront(const engine::Node* room) {
  engine::Node* front = inFront();
  return front && isWithin(front, room) && !wayOut(front);
}

bool isCovered(const engine::Node* room) {
  const engine::Node* front = inFront();
  return popupOpens() || (front && !isWithin(front, room));
}

void leaveIfInFront(const engine::Node* sheet) {
  if (inFront() == sheet) leaveWhatIsInFront();
}

bool leaveWhatIsInFront() {
  engine::Node* front = inFront();
  const engine::Widget* button = front ? wayOut(front) : menuClose();
  if (button) touch(*button);
  return front || button;
}
