// Commands for what a player does with the device: touches, keys, putting the game away and starting it again.
#include "app/script/player.h"
#include "engine/widgets/widgets.h"

namespace play {
namespace {

Fault nextFrame(Player& p) {
  p.game().frames(1);
  return {};
}

Fault tap(Player& p, const Words& w) {
  engine::Node* n = p.find(w[0]);
  if (!n) return "it is not there";
  p.game().tap(n);
  return nextFrame(p);
}

Fault drag(Player& p, const Words& w) {
  constexpr int kFrames = 20;
  const engine::Node* n = p.find(w[0]);
  if (!n) return "it is not there";
  const engine::Rect box = n->worldBox();
  const engine::Vec2 from{box.x + box.w / 2, box.y + box.h / 2};
  p.game().drag(from, from + engine::Vec2{static_cast<float>(number(w, 1)), static_cast<float>(number(w, 2))}, kFrames);
  return {};
}

Fault type(Player& p, const Words& w) {
  constexpr std::string_view kEnter = "\\n";
  std::string_view text = w[0];
  for (size_t end = text.find(kEnter); end != text.npos; end = text.find(kEnter)) {
    engine::TextField::typed(text.substr(0, end));
    engine::TextField::typed("\n");
    text.remove_prefix(end + kEnter.size());
  }
  engine::TextField::typed(text);
  return nextFrame(p);
}

Fault back(Player& p, const Words&) {
  p.game().key(engine::Key::Back);
  return nextFrame(p);
}

Fault away(Player& p, const Words& w) {
  p.session().away(static_cast<float>(number(w, 0)));
  return {};
}

Fault restart(Player& p, const Words&) {
  p.session().restart();
  return p.session().fault();
}

const Commands kInputCommands{
    {"tap NAME", tap}, {"drag NAME DX DY", drag}, {"type TEXT", type},
    {"back", back},    {"away SECONDS", away},    {"restart", restart},
};

}  // namespace
}  // namespace play
