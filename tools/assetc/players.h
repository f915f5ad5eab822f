#pragma once

// Recorded instruments: notes become sound, through libfluidsynth and a sound font of the system.
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace art {

constexpr int kRate = 44100, kDrums = 9;  // samples a second; the drummers' channel
constexpr double kTinkle = .075;  // seconds from note to note while a win is counted; the tune of a big win keeps time

struct Stereo {
  std::vector<float> left, right;
};

struct Strike {
  double start, end;  // in seconds
  int channel, key, velocity;
};

int instrument(const std::string& name);  // its number in General MIDI

// A new one for each file: the room keeps its phase over every reset, and the same record shall give the same sound.
class Players {
 public:
  Players();
  ~Players();
  Stereo play(const std::vector<Strike>& notes, const std::map<int, int>& instruments, double seconds);

 private:
  struct State;
  class Store;
  void takeSeats(const std::map<int, int>& instruments);
  static Store& theStore();
  Store& store_;
  std::unique_ptr<State> state_;
};

std::string soundFont();  // its file; "": none

}  // namespace art
