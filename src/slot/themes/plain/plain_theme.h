#pragma once

// The machine of every kind without a class of its own, on the socket and over HTTP: all as the base does it. Its
// popups say how many free spins were won, where the scene has a text for it.
#include "slot/core/slot_machine.h"

class PlainTheme : public SlotMachine {
 public:
  PlainTheme()
      : SlotMachine({.notice = {.texts = {{"countText", "%s", Value::Count}}},
                     .extra = {.texts = {{"countText", "+%s", Value::Extra}}}}) {}
};
