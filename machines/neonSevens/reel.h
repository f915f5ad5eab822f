#pragma once

// A reel on which signs and blanks take turns whatever its strip holds; only in free spins may equal sevens touch.
#include "slot/animated/blank_reel.h"

class Vazeded7ReelView : public BlankReel {
 protected:
  int nextPassing() override;

 private:
  bool inFreeSpin() const;
  int getRandomSym() const;
  int opposite(int id) const;  // a sign for a blank, a blank for a sign
};
