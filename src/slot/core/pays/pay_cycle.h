#pragma once

// Shows the pays of a spin one after the other. The spin moves on after a moment; the cycle runs until the next one.
#include <vector>

#include "engine/nodes/node.h"
#include "slot/core/machine/step.h"

class SlotMachine;

class PayCycle {
 public:
  explicit PayCycle(SlotMachine& machine) : machine_(machine) {}

  void start(Step step);  // Step::Pays
  bool showAll();         // every line at once, where the model asks for that; false: it does not
  void showEach(float first, float every,
                int from = 0);  // the cycle alone; seconds until its first pay and between two
  bool running() const { return running_; }
  void stop();                          // nothing moves, no line is drawn
  int shown() const { return shown_; }  // index of the pay on show; -1: none

 private:
  void tick();
  void showTogether();
  int first() const;
  bool passedOver(int pay) const;
  void light(const std::vector<int>& paid);  // none: all cells

  struct Dimmed {  // a symbol, and how it was
    engine::RefPtr<engine::Node> node;
    engine::Color color;
    int opacity;
  };

  SlotMachine& machine_;
  std::vector<Dimmed> dimmed_;
  int next_ = 0, shown_ = -1, ticks_ = 0;
  bool running_ = false;
};
