#pragma once

// The right to end one display step of a spin. Copy it into every closure that may end the step: only the first to call
// `done` moves the spin on, and none does once the machine shows another spin or another step.
#include <cstdint>

#include "engine/core/ref.h"

class SlotSpinData;
class StepEngine;

class Step {
 public:
  // What a spin shows, in the order of slot_machine_steps.cpp. A machine may number steps of its own from 500 on.
  enum State : int {
    Begin = 0,     // the result is read, the spin planned
    Launch = 1,    // the reels start
    Reels = 10,    // they turn
    Result = 15,   // they stand
    Bonus = 17,    // the machine's own game
    Pays = 30,     // one after the other, until the next spin
    AllPays = 31,  // together, then
    EachPay = 32,  // one by one
    Summary = 35,  // what a series of free spins has won
    Count = 40,    // the win, then its popup
    Counted = 50,
    Notice = 60,  // free spins won
    LevelUp = 90,
    Pause = 100,
    JackpotCount = 110,
    Respin = 120,      // is announced
    CountAlone = 200,  // without the popup, which is
    WinPopup = 201,
    SplitCount = 202,  // the lines' win, then the feature's
    Sticky = 203,      // symbols that stay
    Bet = 250,         // is taken, where Begin only plans
    Finished = 9999
  };

  Step();  // ends nothing
  Step(StepEngine* machine, SlotSpinData* spin, uint64_t number);
  Step(const Step&);
  Step& operator=(const Step&);
  ~Step();

  SlotSpinData* operator->() const { return spin_.get(); }  // the spin the step was made for; kept alive
  SlotSpinData* spin() const { return spin_.get(); }
  bool valid() const;        // the machine is still in this very step
  bool done() const;         // on to the machine's next state. False: already ended, or the spin has gone
  bool go(int state) const;  // on to a given state

 private:
  engine::Weak<StepEngine> machine_;
  engine::RefPtr<SlotSpinData> spin_;
  uint64_t number_ = 0;
};
