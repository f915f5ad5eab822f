#pragma once

// A movie machine whose wilds multiply their lines. A multiplied win is counted in parts, the plain win first. Stop
// does not cut the parts short.
#include <cstdint>
#include <string>

#include "slot/animated/lwf_slot_machine.h"

class MultiplierMachine : public LWFSlotMachine {
 public:
  using LWFSlotMachine::LWFSlotMachine;

 protected:
  // Begins at once, and adds its length and the pause after it to the chain. Answers the win before multipliers.
  uint64_t countPlainWin(float seconds, StepChain& chain);
  // Both ends are parts of this spin's win; the room's field adds what the series has won before.
  void countPart(uint64_t from, uint64_t to, float seconds, engine::ActionPtr then = nullptr);
  void endParts();  // a big win is counted once more, as a whole; then the win's popup
  void runOverLines(int cell, const std::string& key, engine::Node* layer);  // a symbol's movie, above the pay lines

  void runWinCoinAction(float seconds) override;
  void afterCloseLayout(int kind) override;

 private:
  void countFigure(uint64_t from, uint64_t to, float seconds, engine::ActionPtr then = nullptr);

  bool countsAgain_ = false;
};
