#pragma once

// The plaque over the wells. It tells of wilds and of scatters in turn, and stays on the one that has just landed.
class SlotMachine;

class WellInfoPanels {
 public:
  explicit WellInfoPanels(SlotMachine& machine) : machine_(machine) {}

  void reset();  // the scatter panel, and from there in turn
  void hide();   // something else takes the plaque
  void setWildDisplay();
  void setScatterDisplay(int mark);  // lights one of the marks 1 to 3
  void displayaScatter(bool blink);
  void endSpin();  // the marks go out, and the panels take turns again unless they are hidden

 private:
  void show(bool wild, bool scatter);
  void setDisplayChange(bool on);

  SlotMachine& machine_;
  bool wild_ = false, scatter_ = false;  // on show
};
