#pragma once

// The twenty hearts of the pick game: how they look while they are closed, and how each shows what it holds.
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/gfx/picture.h"
#include "engine/widgets/widgets.h"
#include "slot/core/machine/slot_machine.h"

engine::ActionPtr cue(SlotMachine& machine, const char* sound);

class Hearts {
 public:
  static constexpr int kCount = 20;
  // The server adds the first to the prizes that the player gets; alone it is the end heart.
  static constexpr long long kPicked = 1000000, kGolden = 1000;

  explicit Hearts(SlotMachine& machine) : machine_(machine) {}
  bool init(engine::Node& layer, const std::function<void(int heart)>& touched);  // false: a node or a sheet is missing

  void close();                   // all of them, for a new game
  std::vector<int> free() const;  // those that may be picked
  bool isFree(int heart) const { return all_[heart].layout->touchable(); }
  void take(int heart) { all_[heart].layout->setTouchable(false); }
  void takeAll();
  void open(int heart, long long prize, std::function<void()> shown);
  void showRest(const std::function<long long()>& nextPrize);  // what the others would have held

 private:
  struct Heart {
    engine::RefPtr<engine::Widget> layout;  // takes touches as long as it may be picked
    engine::Sprite* sprite = nullptr;
    bool picked = false;
  };
  using Steps = std::vector<engine::ActionPtr>;

  bool initAnimations();
  Steps createPickAction(engine::Sprite& sprite, long long prize);

  SlotMachine& machine_;
  std::vector<Heart> all_;
  std::map<std::string, engine::RefPtr<engine::SpriteFrame>> numberFrames_;
};
