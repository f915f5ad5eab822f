#pragma once

// A small orchestra of glass, wood and paper: soft sines that die away, never a hard edge; and recorded players beside
// it.
#include <map>
#include <random>
#include <string>
#include <vector>

#include "assetc/players.h"

namespace art {

class Wave {
 public:
  explicit Wave(double seconds) : s(static_cast<size_t>(seconds * kRate)) {}

  // Instruments: time in seconds, pitch in Hz, loudness 0 to 1.
  void kalimba(double at, double hz, double loud, double length = .45);
  void celesta(double at, double hz, double loud, double length = .6);
  void bass(double at, double hz, double loud, double length = .6);
  void wood(double at, double hz, double loud);
  void paper(double at, double loud, double length = .05, double hz = 3000);       // a rustle around that pitch
  void ping(double at, double hz, double loud);                                    // a coin
  void breath(double at, double loud, double length, double fromHz, double toHz);  // air that sweeps

  // A recorded instrument or a drum by its name in General MIDI; `degree` counts as in `step`. Sounds with `perform`.
  void play(const std::string& who, double at, int degree, double length, double loud);
  void perform();

  void room(double share, double seconds = .9,
            bool wrap = false);  // echo of a small hall; wrap: its end rings on at the start
  // The loudest tenth of a second gets this loudness, as the ear weighs it: low notes count less.
  void level(double db);
  std::string ogg() const;  // Vorbis, which keeps the exact number of samples: a loop has no gap

  std::vector<float> s;
  bool loop = false;  // what sounds beyond the end goes on at the beginning

 private:
  std::map<std::string, std::vector<Strike>> notes_;  // by instrument
  struct Partial {
    double ratio, loud, decay;
  };
  void tone(double at, double hz, double loud, double length, const std::vector<Partial>& partials,
            double attack = .005);
  void add(size_t i, double v);
  std::mt19937 dice_{7};
  double noise() { return std::uniform_real_distribution<>(-1, 1)(dice_); }
};

double step(int degree);  // C major pentatonic from middle C on; degrees may be negative

}  // namespace art
