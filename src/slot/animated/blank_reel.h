#pragma once

// A ring reel of tall symbols with the record's `reel.blank` between them. The two keep taking turns where a spin
// starts and where the strip meets the result: one of the options' `fillers` takes the place of a blank too many, and a
// blank that of a symbol; without fillers the reel rolls one entry further instead.
#include "slot/animated/ring_reel.h"

class BlankReel : public RingReel {
 protected:
  void setCurrentReels() override;
  int nextPassing() override;

  bool alike(int a, int b) const { return (a == look().blank) == (b == look().blank); }
};
