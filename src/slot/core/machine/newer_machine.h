#pragma once

// The frame that the newer classic machines share: reels that bounce and hardly wind up, music all through the visit,
// a looping sound while a win is counted, short pauses, a notice that stop closes, the shared big-win popup, and a pay
// table that dims the machine. It fills in what the theme's record leaves out, and silences popups that have closed.
#include "slot/core/machine/slot_machine.h"

struct NewerFrame {       // where a theme parts from the family
  bool commonWin = true;  // false: its scene has a big-win popup of its own
  bool dimPayTable = true;
  bool forcedButton = true;  // the spin button is heard after a hurried spin too
};

class NewerMachine : public SlotMachine {
 protected:
  explicit NewerMachine(MachineSpec record, NewerFrame frame = {});

  bool closeLayout();                          // the pay table, and the popup of the spin's state; false: no spin yet
  bool closesLayout(std::string_view button);  // lets a button deeper in a popup do that; false: there is none
  static void popIn(engine::Node* title);      // of a notice: half a second later it jumps up, and settles
  static void removeAfter(engine::Node* effect, float seconds);
  void showSeriesBehindNotice();  // its counter and background, once the notice has come in

  // The series' music starts as the notice begins to fade, unless the record says `musicAtClose`.
  void closeFreeSpinNotiLayer(std::string option) override;
  void afterCloseLayout(int kind) override;
};
