#pragma once

// The reel of classic machines. Its whole strip is known before the spin and drawn batch by batch: sprites stay where
// they are and only change their pictures, while the layer that holds them slides down.
#include <vector>

#include "slot/core/reels/reel_view.h"

class BatchReel : public ReelView {
 public:
  static BatchReel* create(SlotMachine& machine, int reel, engine::Size size);
  bool init(SlotMachine& machine, int reel, engine::Size size);  // shows a still strip

  bool setSymbolData() override;
  void forceEndSpin() override;
  int getVisibleTopSymbol() const;  // id of the first symbol above the window; -1: none

 protected:
  void roll() override;

 private:
  struct Entry {
    int id = -1, shown = -1;
  };
  void drawInnerLayer();
  void drawSymbol(float ahead = 0);
  float keepScreen(int entry);
  std::vector<int> standing() const;
  int window() const;

  std::vector<engine::RefPtr<engine::Sprite>> pool_;  // from the bottom up
  std::vector<Entry> strip_;                          // rolls from its last entry to its first
  int below_ = 1;                                     // symbols under the window
  int drawIndex_ = 0;                                 // entry at the bottom of the next batch; 0: there is none
  float remain_ = 0, batch_ = 0;                      // distance left and of the whole batch
  float pace_ = 1;                                    // makes a batch last a whole number of frames
};
