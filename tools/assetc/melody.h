#pragma once

// Chords and the melody above them, made by rule. All notes are white keys, as the game's effects stand in C D E G A.
#include <cstdint>
#include <string>
#include <vector>

namespace art {

class Dice {  // the same throws on every machine
 public:
  explicit Dice(int seed) : x_(static_cast<uint32_t>(seed) * 2654435761u + 1) {
    if (x_ == 0) x_ = 1;
  }
  int below(size_t n) {
    x_ ^= x_ << 13, x_ ^= x_ >> 17, x_ ^= x_ << 5;
    return static_cast<int>((x_ >> 8) % n);
  }
  template <class T>
  const T& any(const std::vector<T>& all) {
    return all[below(all.size())];
  }

 private:
  uint32_t x_;
};

using Chords = std::vector<std::string>;  // one a bar, "C" or "Am"
bool hasTone(const std::string& chord, int key);
int keyOf(int whiteKey);  // counted from middle C

// 16 bars: open phrase, closed phrase, middle part, closed phrase. 8 bars: open, closed. `mode` is the white key on
// which the tune rests.
Chords harmony(const std::string& mode, int bars, Dice& dice);

struct Song {
  std::string mode, character;  // calm, even, lively or latin
  int meter;                    // 3 or 4 beats, or 6 for 6/8
  int middle;                   // of the voice, in white keys
};
struct Sung {
  int at, length;  // in half beats
  int whiteKey;
  double loud;  // 0 to 1
};
std::vector<Sung> melody(const Chords& chords, const Song& song, Dice& dice);

}  // namespace art
