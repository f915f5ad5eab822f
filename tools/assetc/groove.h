#pragma once

// The band: a hand-written groove of the program "mma" plays the chords.
#include <map>
#include <string>
#include <vector>

#include "assetc/melody.h"
#include "assetc/players.h"

namespace art {

struct BandNote {
  double at, length;  // in beats
  int channel, key, velocity;
};
struct Band {
  std::vector<BandNote> notes;
  std::map<int, int> instruments;  // by channel
  int beats = 4;                   // of a bar
};
Band playGroove(const std::string& groove, double bpm, const Chords& chords, int seed);

}  // namespace art
