#pragma once

// Counts a win up: the room's win field, the coins in the top bar, the figure over the reels.
#include <functional>

#include "engine/gfx/draw.h"
#include "engine/nodes/node.h"
#include "engine/widgets/widgets.h"

class SlotMachine;

class WinCount {
 public:
  explicit WinCount(SlotMachine& machine) : machine_(machine) {}

  void init();  // the figure over the reels, where the record asks for one
  // `counted` follows once: after the count and its rest, or soon after `cut`.
  void run(std::function<void()> counted);
  void cut();   // the player hurries: final figures at once
  void stop();  // a new spin begins
  bool running() const { return running_; }

 private:
  void showFigures(float seconds);
  void end();
  void finish();
  void showParticles(bool on);
  void fadeOut(float rest, float seconds, std::function<void()> gone = nullptr);

  SlotMachine& machine_;
  std::function<void()> counted_;
  engine::Node* layer_ = nullptr;  // null: no figure over the reels
  engine::Label* text_ = nullptr;
  engine::ParticleSystem* particles_ = nullptr;
  bool running_ = false;
};
