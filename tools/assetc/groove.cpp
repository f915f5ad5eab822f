/*
 * Lets the external program mma play a row of chords and turns the resulting MIDI file into notes
 * timed in beats. playGroove writes a source text into a temporary folder, runs the command and
 * takes the beats of a bar from the printed text and the notes from the MIDI bytes. Notes that
 * would clash with a later bar's chord are then shortened. The folder has to live until the result
 * is read, and it is removed when the function is left, also by an exception.
 */
#include "assetc/groove.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "assetc/build.h"
#include "assetc/recipe.h"
#include "assetc/records.h"

namespace art {

namespace fs = std::filesystem;

namespace {

class Folder {  // for one run of the program
 public:
  Folder() {
    std::string name = fs::temp_directory_path() / "tune.XXXXXX";
    // mkdtemp replaces the X's in the buffer itself, so `name` is the real path only afterwards.
    if (!mkdtemp(name.data())) throw Fault("no place for temporary files");
    path = name;
  }
  ~Folder() {
    // With an error code remove_all reports failure without throwing, which a destructor must not
    // do.
    std::error_code ignored;
    fs::remove_all(path, ignored);
  }
  fs::path path;
};

// Reads to the end of the output before closing. The exit status is dropped, so the caller has to
// judge success by the text and the files.
std::string outputOf(const std::string& command) {
  std::string said;
  FILE* p = popen(command.c_str(), "r");
  if (!p) throw Fault("cannot start " + command);
  for (char part[512]; fgets(part, sizeof part, p);) said += part;
  pclose(p);
  return said;
}

// The notes of a Standard MIDI File.
class MidiFile {
 public:
  explicit MidiFile(const std::string& bytes) : d_(bytes) {
    const size_t tracks = number(10, 2);
    division_ = static_cast<double>(number(12, 2));
    for (size_t track = 0, start = 14; track < tracks; ++track) {
      // Four bytes of name and four of length precede the data: a track at 14 with length 20 has
      // its data from 22 up to 42.
      const size_t end = start + 8 + number(start + 4, 4);
      readTrack(start + 8, end);
      start = end;
    }
    // Notes are stored when they end and track by track, so they need sorting by start. Those that
    // start together keep their order.
    std::ranges::stable_sort(band.notes, {}, &BandNote::at);
  }

  Band band;

 private:
  size_t byte(size_t i) const { return static_cast<unsigned char>(d_.at(i)); }
  size_t number(size_t i, int bytes) const {
    size_t v = 0;
    while (bytes-- > 0) v = v << 8 | byte(i++);
    return v;
  }
  size_t length() {  // seven bits a byte
    // The top bit says that another byte follows: 129, 72 gives 1 * 128 + 72 = 200. at_ ends up
    // behind the last byte.
    size_t v = 0;
    do v = v << 7 | (byte(at_) & 127);
    while (byte(at_++) > 127);
    return v;
  }

  void readTrack(size_t start, size_t end) {
    struct Begun {
      size_t at;
      int velocity;
    };
    std::map<std::pair<int, int>, Begun> sounding;  // by channel and key
    size_t now = 0, status = 0;
    for (at_ = start; at_ < end;) {
      now += length();
      // A byte below 128 is already data, and the previous status goes on.
      if (byte(at_) > 127) status = byte(at_++);
      const int kind = static_cast<int>(status >> 4), channel = status & 15;
      if (kind == 15) {
        // Status 255 has a type byte before its length.
        if (status == 255) ++at_;
        const size_t n = length();
        at_ += n;
        continue;
      }
      const int key = static_cast<int>(byte(at_++));
      // Only the first instrument of a channel counts; later changes are ignored.
      if (kind == 12) band.instruments.try_emplace(channel, key);
      if (kind == 12 || kind == 13) continue;
      const int velocity = static_cast<int>(byte(at_++));
      if (kind != 8 && kind != 9) continue;
      // A string that is struck again falls silent first.
      if (const auto old = sounding.extract({channel, key}))
        band.notes.push_back(
            {old.mapped().at / division_, (now - old.mapped().at) / division_, channel, key, old.mapped().velocity});
      if (kind == 9 && velocity > 0) sounding[{channel, key}] = {now, velocity};
    }
  }

  const std::string& d_;
  double division_ = 1;  // ticks a beat
  size_t at_ = 0;
};

// What would ring on into a bar whose chord does not have it ends with its own bar.
void damp(BandNote& note, const Chords& chords, int beats) {
  if (note.channel == kDrums) return;
  // The .1 counts a slightly early note to the bar it is meant for: at 3.95 with 4 beats it
  // belongs to bar 1, so checking begins with bar 2.
  for (size_t bar = static_cast<size_t>((note.at + .1) / beats) + 1; bar < chords.size(); ++bar) {
    const double start = static_cast<double>(bar) * beats;
    if (start >= note.at + note.length - .05) return;
    // A note at 2 of length 6, with 4 beats a bar, is cut to length 2 if the chord of bar 1 lacks
    // it.
    if (!hasTone(chords[bar], note.key)) return void(note.length = start - note.at);
  }
}

}  // namespace

Band playGroove(const std::string& groove, double bpm, const Chords& chords, int seed) {
  const Folder folder;
  const std::string source = folder.path / "band.mma", result = folder.path / "band.mid";
  std::ofstream text(source);
  text << "RndSeed " << seed << "\nTempo " << bpm << "\nGroove " << groove << "\nPrint TIME $_Time\n";
  for (size_t bar = 0; bar < chords.size(); ++bar) text << bar + 1 << ' ' << chords[bar] << '\n';
  // Closing flushes the text, which must be on disk before mma reads it.
  text.close();
  // The empty file stands for the player's own settings.
  const std::string said = outputOf("mma -i /dev/null '" + source + "' -f '" + result + "' 2>&1"),
                    midi = readFile(result);
  // Finds the line that the Print command above asked for. Without it the whole output goes into
  // the error, which is why stderr is joined to it.
  const size_t time = said.find("TIME ");
  if (midi.empty() || time == said.npos) throw Fault("mma cannot play " + groove + ": " + said);
  Band band = std::move(MidiFile(midi).band);
  band.beats = static_cast<int>(std::lround(std::atof(said.c_str() + time + 5)));
  for (BandNote& note : band.notes) damp(note, chords, band.beats);
  return band;
}

}  // namespace art
