#pragma once

// Symbols that stay over the turning reels, through respins or a series. While a reel stands, its own symbol under a
// kept one is hidden, and the kept one darkens with it.
#include <map>
#include <string>
#include <vector>

#include "slot/core/features/cell_overlay.h"
#include "slot/core/features/number_list.h"

class PayData;
class SlotSpinData;

class StickyCells {
 public:
  StickyCells(SlotMachine& machine, std::string layer, std::string pattern = "");  // as for a CellOverlay

  bool note(int cell, int symbol);  // it sticks, but is not drawn yet. False: it stuck already
  std::vector<int> fresh() const;   // noted and not drawn
  // Notes it and draws it, in place of what stuck there: the still picture, after `animation` when one is named.
  engine::Node* keep(int cell, int symbol, const std::string& animation = "");
  engine::Node* keep(int cell, int symbol, const Clip& clip);  // the clip is its picture
  // Entered in a running series: keeps every cell whose entry is not 0, as `symbol` or, without one, as the entry.
  void restore(const NumberList& cells, int symbol = 0);

  bool has(int cell) const { return cells_.contains(cell); }
  int symbolAt(int cell) const;  // -1: none
  std::vector<int> cells() const;
  engine::Node* node(int cell) const;    // null: not drawn
  void write(SlotSpinData& spin) const;  // into the result's symbols

  void play(const PayData& pay);  // from `onPayShown`: the kept symbols of the pay move
  void rest();                    // from `stopAnimation`

  void release(int cell);
  void clear(float fadeSeconds = 0);

 private:
  struct Kept {
    int symbol = -1;
    bool drawn = false, still = false;  // still: drawn as the symbol's own picture
    engine::RefPtr<engine::Node> copy{}, hidden{};
  };
  engine::Node* drawn(int cell, int symbol, engine::Node* copy, bool still);
  void cover(int cell, Kept& kept) const;

  SlotMachine& machine_;
  CellOverlay overlay_;
  const std::string timer_;
  std::map<int, Kept> cells_;
};
