#pragma once

// What the reels do in one spin: how far each rolls, which ones are teased, whose special symbols move when they land.
// Built anew in the spin's first state.
#include <vector>

#include "slot/core/machine/machine_spec.h"

struct SpinPlan {
  std::vector<int> reelSpinSizes{};           // symbols to roll; 0: the reel stands still
  std::vector<bool> reelAccelFlags{};         // teased
  std::vector<bool> scatterAnimationReels{};  // special symbols move when landing
  std::vector<int> symbolEffectSoundKinds{};  // 0 none, 1 scatter, 2 reel stop, 3 wild, 4 jackpot
  int effect = 0;                             // row of the record's `accel` that teased reels show
  int firstIndex = 1;                         // the first teased reel rolls as far as the one of this number

  struct Reels {  // what the model knows of them
    int count = 0, rows = 0, type = 0;
    float acc = 0;
  };
  // No marks; the lengths of a plain spin. `lengths` must outlive the plan.
  void reset(const LengthSpec& lengths, const Reels& reels, bool freeSpin, bool closing);

  // Reels that do not exist are ignored.
  void tease(int reel);  // marks it; it and those after it roll longer
  void land(int reel, int soundKind = 1);
  void hold(int reel);               // it stands still
  void roll(int reel, int symbols);  // exactly so many, teased or not; a closing display keeps its own
  bool teased(int reel) const;
  bool lands(int reel) const;
  int size(int reel) const;  // 0 for a reel that does not exist

 private:
  void measure();
  int calcReelSpinSize(int reel) const;
  int addition(int reel) const;
  bool has(int reel) const { return reel >= 0 && reel < static_cast<int>(reelSpinSizes.size()); }

  const LengthSpec* lengths_ = nullptr;
  Reels reels_{};
  bool closing_ = false;
  std::vector<int> plain_{};
  std::vector<int> fixed_{};  // -1: by the rules
};
