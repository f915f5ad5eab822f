#pragma once

// Taps what waits for the player, so that a script gets through dialogs and a machine's picks, choices and wheels
// without naming their buttons.
//
// With a dialog open only its widgets count; else those of the machine and of the layers that it adds to the room,
// never the room's own controls. Of these it takes one that it has tapped least, drawn by the seed; but a button that
// closes goes first, lest it buy something.
#include <map>
#include <set>
#include <vector>

#include "app/script/player.h"
#include "engine/widgets/widgets.h"

namespace play {

std::vector<engine::Widget*> touchable(engine::Node* layer);  // what a player could tap in it now

class AutoTapper {
 public:
  explicit AutoTapper(Player& player) : player_(player) {}

  void ignorePresent();  // what can be tapped now is part of the machine, and asks for nothing
  // Plays on until `done`, which is asked before each frame. False: the time is up.
  bool until(const std::function<bool()>& done, double seconds);
  bool tapOne();  // false: nothing answered

 private:
  std::vector<engine::Widget*> candidates() const;
  bool answers(engine::Widget* widget);
  void touchReels();

  Player& player_;
  std::set<const engine::Widget*> ignored_;
  std::map<const engine::Widget*, int> taps_;  // of the present candidates; only compared, never followed
};

}  // namespace play
