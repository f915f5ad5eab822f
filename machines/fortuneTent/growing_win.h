#pragma once

// The popup of a big win. It opens with the count, follows the counted amount and grows with it: big, super, mega.
#include <array>
#include <cstdint>

#include "slot/core/machine/slot_machine.h"

class GrowingWin {
 public:
  explicit GrowingWin(SlotMachine& machine) : machine_(machine) {}

  void initCloseButton();
  void beginSpin() { now_ = {}; }

  void open();                      // once in a spin
  void enter(engine::Node& layer);  // as the popup player shows it
  void bigWinCoinUpdate(uint64_t value);
  void cutCount();          // the player does not wait for it
  void endBigWinCoinAni();  // the whole amount, and a while to read it
  void hold(Step step);     // the count is over: `step` ends when the popup has gone
  bool gone() const { return now_.gone; }
  uint64_t amount() const;  // of the series on its closing display, else of this spin alone

 private:
  enum Stage { Big, Super, Mega };
  struct Shown {  // of the spin on show
    std::array<bool, 3> winStagesShown{};
    bool opened = false, gone = false;
    bool countCut = false, bigWinCountEnded = false, bigWinClosedByTouch = false;
    Step waiting{};
  };

  void enterStage(Stage stage);
  void onTouchBigWinLayerClose();

  SlotMachine& machine_;
  Shown now_;
};
