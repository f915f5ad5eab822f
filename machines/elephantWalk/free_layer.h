#pragma once

// The wheel that reveals the kind of Elephant Walk's free spins, and the panel that starts them. It only shows what the
// server has decided.
#include <functional>

#include "slot/core/features/prize_wheel.h"
#include "slot/core/features/step_chain.h"

class RireruVevFreeLayer {
 public:
  explicit RireruVevFreeLayer(SlotMachine& machine);
  bool init(std::function<void()> onStart);  // false: its scene lacks a node

  void play(StepChain& chain, int kind, int symbol, int freeSpins);  // until the start button is there
  bool closable() const { return closable_; }
  void clearCong();

 private:
  engine::Node* part(const std::string& path) const;
  void showWheel();
  void awaitArrow(Done done);
  void showOnArrow(const char* key);
  void showWin();
  void clearWheel();
  void showCong(int symbol, int freeSpins);

  SlotMachine& machine_;
  PrizeWheel wheel_;
  engine::Vec2 wheelLayerPosition_{};
  bool closable_ = false;
};
