#pragma once

// Steps one after the other on a node of its own, so that nobody can cut them off but the machine's end. Filled by a
// hook; what started the chain goes on once all steps are over.
#include <functional>
#include <memory>
#include <vector>

#include "engine/nodes/node.h"
#include "slot/core/machine/machine_spec.h"

class SlotMachine;
enum class Popup;

using Done = std::function<void()>;
Done once(std::function<void()> f);  // only the first call counts; null is allowed

class StepChain {
 public:
  explicit StepChain(SlotMachine& machine);
  StepChain(const StepChain&) = delete;
  StepChain& operator=(const StepChain&) = delete;

  StepChain& wait(float seconds);
  StepChain& call(std::function<void()> f);
  StepChain& until(std::function<void(Done)> f);                 // goes on when the step calls Done
  StepChain& play(engine::Node* on, const Clip& clip);           // waits for the clip's end; a looping one only starts
  StepChain& popup(const PopupSpec& spec, engine::Node* layer);  // open, hold, close
  StepChain& popup(Popup popup);                                 // one of the machine's own
  StepChain& each(std::vector<int> cells, float seconds, std::function<void(int cell)> f);

  bool empty() const;
  // Once. `end` follows the last step, at once when there is none. The chain lives on without this object.
  void start(std::function<void()> end);
  Done stopper() const;  // called, it drops the steps that are left, and the end

 private:
  struct State;
  std::shared_ptr<State> state_;
};
