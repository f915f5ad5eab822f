// Commands around the social network's stand-in.
#include "app/script/player.h"
#include "engine/io/store.h"
#include "platform/neighbours.h"
#include "platform/platform.h"

namespace play {
namespace {

Fault link(Player& p, const Words& w) {
  const std::string address = w.empty() ? engine::store().getText(platform::kLastStoryKey) : w[0];
  if (address.empty()) return "nothing has been shared";
  platform::setAppLink(address);
  p.session().restart();
  return p.session().fault();
}

// For a control that the game has, but keeps hidden.
Fault reveal(Player& p, const Words& w) {
  const engine::Node* parent = p.find(w[0]);
  engine::Node* hidden = parent ? parent->child(w[1]) : nullptr;
  engine::setVisible(hidden, true);
  return hidden ? "" : "it is not there";
}

const Commands kCommands{{"link [ADDRESS]", link}, {"reveal PARENT NAME", reveal}};

}  // namespace
}  // namespace play
