#pragma once

// The machine of every kind without a class of its own, on the socket and over HTTP: all as the base does it.
#include "slot/core/machine/slot_machine.h"

class PlainTheme : public SlotMachine {
 public:
  PlainTheme() : SlotMachine({}) {}
};
