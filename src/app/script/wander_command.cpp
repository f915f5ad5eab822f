// `wander SECONDS`: a player without a plan, who taps whatever is there, at any moment. What has been tapped least
// comes first, so that in time every screen is reached.
#include <algorithm>
#include <cstdio>
#include <map>

#include "app/script/auto_tapper.h"
#include "app/script/stage_view.h"

namespace play {
namespace {

using engine::Widget;

bool coversScreen(const Widget* widget) {
  const engine::Size design = engine::stage().design();
  return widget->worldBox().w >= design.w && widget->worldBox().h >= design.h;
}

class Wanderer {
 public:
  explicit Wanderer(Player& player) : player_(player) {}

  void act() {
    const unsigned what = roll(40);
    if (what == 0) return player_.game().key(engine::Key::Back);
    if (what == 1) return player_.game().drag(anywhere(), anywhere(), 10);
    Widget* widget = what < 4 ? nullptr : choose(what < 16);
    if (!widget) return player_.game().tap(anywhere());
    ++taps_[widget->name()];
    player_.game().tap(widget);
  }

  void pause() { player_.game().frames(1 + static_cast<int>(roll(roll(4) == 0 ? 240 : 30))); }
  size_t namesTapped() const { return taps_.size(); }

 private:
  unsigned roll(unsigned sides) { return static_cast<unsigned>(player_.dice()() % sides); }

  engine::Vec2 anywhere() {
    const engine::Size design = engine::stage().design();
    return {design.w * static_cast<float>(roll(1000)) / 1000, design.h * static_cast<float>(roll(1000)) / 1000};
  }

  Widget* choose(bool blindly) {
    std::vector<Widget*> found = touchable(engine::stage().running());
    const auto backdrop = std::find_if(found.rbegin(), found.rend(), coversScreen);
    if (backdrop != found.rend() && roll(8) != 0) found.erase(found.begin(), backdrop.base() - 1);
    if (found.empty()) return nullptr;
    std::shuffle(found.begin(), found.end(), player_.dice());
    const auto taps = [&](const Widget* w) { return taps_.contains(w->name()) ? taps_[w->name()] : 0; };
    return blindly ? found.front() : std::ranges::min(found, {}, taps);
  }

  Player& player_;
  std::map<std::string, int> taps_;
};

Fault wander(Player& p, const Words& w) {
  Wanderer wanderer(p);
  const int64_t end = engine::nowMs() + static_cast<int64_t>(number(w, 0) * 1000);
  while (engine::nowMs() < end) {
    wanderer.act();
    wanderer.pause();
  }
  std::printf("  tapped %zu different names\n", wanderer.namesTapped());
  return {};
}

const Commands kWanderCommands{{"wander SECONDS", wander}};

}  // namespace
}  // namespace play
