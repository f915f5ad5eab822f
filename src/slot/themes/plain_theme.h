#pragma once

// The machine of every kind on the socket without a class of its own: all as the base does it.
#include "slot/core/machine/slot_machine.h"

class PlainTheme : public SlotMachine {
 public:
  PlainTheme() : SlotMachine({}) {}
};
