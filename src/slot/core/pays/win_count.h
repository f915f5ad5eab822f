#pragma once

// Counts a win up: the room's win field, the coins in the top bar, the figure over the reels.
#include <functional>

#include "engine/gfx/draw.h"
#include "engine/nodes/node.h"
#include "engine/widgets/widgets.h"

class SlotMachine;
class StepChain;

class WinCount {
 public:
  explicit WinCount(SlotMachine& machine) : machine_(machine) {}

  void init();  // the figure over the reels, where the record asks for one
  // `counted` follows once: after the count and its rest, or soon after `cut`.
  void run(std::function<void()> counted, float length = 0);  // length 0: the machine's own
  void cut();                                                 // the player hurries: final figures at once
  void stop();                                                // a new spin begins
  bool running() const { return running_; }
  bool counted() const { return begun_; }  // a win of this spin has been on show
  void showWin(float seconds);  // the room's win field, and the figure over the reels where the win calls for it
  engine::Label* figure() const { return text_; }  // over the reels; may be null

  // A win in two parts, as the record's `count.second` says; `feature` is what the second adds. These add their steps.
  void countLines(uint64_t feature, StepChain& chain, std::function<void()> stood = nullptr);
  void countFeature(uint64_t feature, StepChain& chain);
  void endFeature(StepChain& chain);  // the figure fades
  // One stretch of a feature, at once; both ends as coins still missing from the spin's win. The figure swells.
  void countOn(uint64_t from, uint64_t to, float seconds);

 private:
  void showFigures(float seconds);
  void countShort(uint64_t from, uint64_t to, float seconds);
  void end();
  void finish();
  void showParticles(bool on);
  void fadeOut(float rest, float seconds, std::function<void()> gone = nullptr);

  SlotMachine& machine_;
  std::function<void()> counted_;
  engine::Node* layer_ = nullptr;  // null: no figure over the reels
  engine::Label* text_ = nullptr;
  engine::ParticleSystem* particles_ = nullptr;
  float textScale_ = 1;
  bool locked_ = false;  // it cannot be cut yet
  bool running_ = false, begun_ = false;
};
