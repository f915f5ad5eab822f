#pragma once

// Wilds that grow over a reel which a paying line crosses, and the cry in which the other wolves join on a big win.
#include <map>
#include <set>

#include "slot/core/machine/slot_machine.h"

namespace silver_pack {

inline constexpr char kNormalWildWin[] = "wolfNormalWild";

class Wolves {
 public:
  explicit Wolves(SlotMachine& machine) : machine_(machine) {}
  bool init();  // false: a reel lacks its layer

  void leaveOnReels();  // grown wolves become symbols of their reels, and roll away with them
  void read(const SlotSpinData& spin);
  void extend(const SlotSpinData& spin, StepChain& chain);
  bool isWolfExtend(int reel) const { return wildRows_.contains(reel); }

  void play(int cell);  // of a pay
  void rest();

 private:
  void drawWolf(int reel, int row, bool growing);
  void drawNormalWildWin(int reel);
  void drawWolfCryNode();
  void stopWolfCry();

  SlotMachine& machine_;
  std::map<int, int> wildRows_;  // by reel that grows: its lowest wild
  std::set<int> wolfCryCells_;
  std::map<int, engine::RefPtr<engine::Node>> rowWilds_;  // by cell; seen while it pays
};

}  // namespace silver_pack
