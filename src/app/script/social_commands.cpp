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

const Commands kSocialCommands{{"link [ADDRESS]", link}};

}  // namespace
}  // namespace play
