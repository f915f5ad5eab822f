#pragma once

// Lights the cells of a pay one after the other, from the left; then all go out together and move three times.
class PayData;
class SlotMachine;

struct PayCascadeSpec {  // pictures by their place in the symbol's animation
  static constexpr int kLast = -1, kStill = -2;
  int lit = kLast, out = kStill;  // the last is the still picture unless the model turns "symbol_last" off
  float pause = 0.15f;            // between going out and moving
};

// A symbol without the pictures for it moves as in any pay.
void runPayCascade(SlotMachine& machine, const PayData& pay, const PayCascadeSpec& spec = {});
