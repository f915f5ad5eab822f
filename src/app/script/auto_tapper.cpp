#include "app/script/auto_tapper.h"

#include <algorithm>
#include <cctype>
#include <tuple>

#include "app/script/stage_view.h"
#include "slot/core/room/slot_scene.h"
#include "ui/popup_layer.h"

namespace play {
namespace {

using engine::Node;
using engine::Widget;

constexpr int kLookEvery = 20;      // frames
constexpr int kLooksToReact = 3;    // a second, as a player would need
constexpr int kLooksToWorry = 180;  // a minute in which nothing could be tapped

// 0 closes, 1 takes what is given or declines, 2 anything else. Only a dialog is declined: a machine's choice is drawn.
int eagerness(const Widget& widget, bool dialog) {
  std::string name = widget.name();
  for (char& c : name) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  const auto has = [&](const char* word) { return name.find(word) != name.npos; };
  if (has("close")) return 0;
  if (const size_t at = name.find("btn"); at != name.npos) name.erase(at, 3);
  return dialog && (has("collect") || has("claim") || has("later") || name == "ok" || name == "no") ? 1 : 2;
}

// The machine, and what has joined the room after its scene file, whose last node is the top bar.
std::vector<Node*> machineLayers() {
  const SlotScene* room = running<SlotScene>();
  if (!room || !room->getTopLayer()) return {};
  std::vector<Node*> layers{room->getSlotMachine()};
  const auto& all = room->getTopLayer()->parent()->children();
  for (auto n = all.rbegin(); n != all.rend() && n->get() != room->getTopLayer(); ++n) {
    if (n->get() != room->getMargin()) layers.push_back(n->get());
  }
  return layers;
}

bool onScreen(const Node& n) {
  const engine::Size design = engine::stage().design();
  return engine::Rect{0, 0, design.w, design.h}.contains(n.toWorld({n.size().w / 2, n.size().h / 2}));
}

}  // namespace

std::vector<Widget*> touchable(Node* layer) {
  std::vector<Widget*> found;
  walkVisible(layer, [&](Node* n) {
    auto* widget = dynamic_cast<Widget*>(n);
    if (widget && widget->touchable() && widget->enabled() && onScreen(*n)) found.push_back(widget);
  });
  return found;
}

std::vector<Widget*> AutoTapper::candidates() const {
  std::vector<Widget*> found;
  Node* dialog = frontPopup();
  for (Node* layer : dialog ? std::vector{dialog} : machineLayers()) {
    for (Widget* widget : touchable(layer)) {
      if (!ignored_.contains(widget) && !dynamic_cast<engine::CheckBox*>(widget)) found.push_back(widget);
    }
  }
  return found;
}

void AutoTapper::ignorePresent() {
  for (const Widget* widget : candidates()) ignored_.insert(widget);
}

bool AutoTapper::answers(Widget* widget) {
  bool clicked = false;
  engine::Listeners listeners;
  listeners.on(engine::Widget::kClicked, [&](engine::Event&) { clicked = true; });
  ++taps_[widget];
  player_.game().tap(widget);
  return clicked;
}

// Backdrops take touches too, without answering: the next one is tried at once.
bool AutoTapper::tapOne() {
  const std::vector<Widget*> found = candidates();
  std::vector<engine::RefPtr<Widget>> order(found.begin(), found.end());
  const bool dialog = frontPopup() != nullptr;
  const auto rank = [&](const engine::RefPtr<Widget>& w) {
    return std::tuple(taps_[w.get()], eagerness(*w, dialog), !dynamic_cast<engine::Button*>(w.get()));
  };
  std::shuffle(order.begin(), order.end(), player_.dice());
  std::stable_sort(order.begin(), order.end(), [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
  return std::any_of(order.begin(), order.end(), [&](const auto& w) { return w->onStage() && answers(w.get()); });
}

// For what listens to touches without being a widget.
void AutoTapper::touchReels() {
  const SlotScene* room = running<SlotScene>();
  if (room && room->getSpinButtonState() != SlotScene::SPIN_BUTTON_SPIN) player_.game().tap(room->getSlotPannel());
}

bool AutoTapper::until(const std::function<bool()>& done, double seconds) {
  int frames = 0, waiting = 0, quiet = 0;
  const auto look = [&] {
    const std::vector<Widget*> found = candidates();
    std::erase_if(taps_, [&](const auto& tap) { return std::ranges::find(found, tap.first) == found.end(); });
    waiting = found.empty() ? 0 : waiting + 1;
    if (waiting > kLooksToReact) {
      waiting = 0;
      if (tapOne()) quiet = 0;
    }
    if (++quiet % kLooksToWorry == 0) touchReels();
  };
  return player_.until(
      [&] {
        if (done()) return true;
        if (++frames % kLookEvery == 0) look();
        return false;
      },
      seconds);
}

}  // namespace play
