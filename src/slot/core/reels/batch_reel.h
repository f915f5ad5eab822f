#pragma once

// The reel of classic machines. Its whole strip is known before the spin and drawn batch by batch: sprites stay where
// they are and only change their pictures, while the layer that holds them slides down.
#include <functional>
#include <vector>

#include "slot/core/reels/reel_view.h"

class BatchReel : public ReelView {
 public:
  static BatchReel* create(SlotMachine& machine, int reel, engine::Size size);
  bool init(SlotMachine& machine, int reel, engine::Size size);  // shows a still strip

  bool setSymbolData() override;
  void forceEndSpin() override;
  int getVisibleTopSymbol() const;                        // id of the first symbol above the window; -1: none
  void setReelAccelator(float symbolsPerFrame) override;  // a slow reel is sharp

  // It turns and turns, short of its result or of the record's `breakSymbol`, until this is taken back or the player
  // hurries. Set it before the reels start.
  void setEndless(bool on) { endless_ = on; }
  bool isEndless() const { return endless_; }
  // A standing reel slides so many places down (negative: up), and then shows `ids` from its top row on.
  void nudge(const std::vector<int>& ids, int places, float seconds, engine::Curve curve, std::function<void()> done);
  std::vector<int> strip() const;  // of this spin; it rolls from the last entry to the first
  int passingEntry() const;        // index of the entry in the window's top row

 protected:
  void roll() override;
  void stop() override;

 private:
  struct Entry {
    int id = -1, shown = -1;
    bool sharp = false;  // it stood in the window when the spin began
  };
  void drawInnerLayer();
  void drawSymbol(float ahead = 0);
  float keepScreen(int entry);
  std::vector<int> standing() const;
  int window() const;
  int rowOf(int entry) const;  // where it lands; -1: it only passes
  void keepStep(std::vector<int>& ids) const;
  int turningPoint() const;
  void blur(int place);

  std::vector<engine::RefPtr<engine::Sprite>> pool_;  // from the bottom up
  std::vector<Entry> strip_;                          // rolls from its last entry to its first
  int below_ = 1;                                     // symbols under the window
  int drawIndex_ = 0;                                 // entry at the bottom of the next batch; 0: there is none
  int firstEntry_ = 0;                                // at the bottom of this batch
  bool endless_ = false;
  float remain_ = 0, batch_ = 0;  // distance left and of the whole batch
  float pace_ = 1;                // makes a batch last a whole number of frames
};
