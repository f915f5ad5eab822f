/*
 * Renders notes to stereo samples with libfluidsynth. A shared store is made first and keeps
 * instruments loaded, while each Players has a synthesizer of its own. For a tune, play() seats
 * the instruments, sorts the starts and ends of the notes onto a grid of blocks, and renders the
 * stretch before each event. Setting up, seating and tearing down hold the store's lock, but
 * rendering does not, so different Players can render at the same time. A single one must stay
 * with one thread at a time.
 */
#include "assetc/players.h"

#include <fluidsynth.h>

#include <algorithm>
#include <filesystem>
#include <mutex>
#include <set>
#include <sstream>

#include "assetc/recipe.h"

namespace art {

namespace {

constexpr size_t kBlock = 64;  // samples that the synthesizer makes at a time

// The position in this list is the instrument's number, starting with piano at 0, so inserting or
// moving a name shifts all that follow. The blank at the end of each piece keeps its last name
// apart from the next one.
constexpr char kNames[] =
    "piano brightpiano grandpiano honkytonk epiano epiano2 harpsichord clavinet celesta glockenspiel musicbox "
    "vibraphone "
    "marimba xylophone bells dulcimer organ percorgan rockorgan churchorgan reedorgan accordion harmonica bandoneon "
    "nylon steel jazzguitar cleanguitar mutedguitar overdrive distortion harmonics contrabass fingerbass pickbass "
    "fretless slapbass slapbass2 synthbass synthbass2 violin viola cello lowstrings tremolo pizzicato harp timpani "
    "strings slowstrings synthstrings synthstrings2 choir oohs synthvoice hit trumpet trombone tuba mutetrumpet horn "
    "brass synthbrass synthbrass2 sopranosax altosax tenorsax baritonesax oboe englishhorn bassoon clarinet piccolo "
    "flute recorder panflute bottle shakuhachi whistle ocarina square saw calliope chiff charang voicelead fifths "
    "basslead newage warm polysynth space bowed metallic halo sweep rain soundtrack crystal atmosphere bright goblins "
    "echoes scifi sitar banjo shamisen koto kalimba bagpipe fiddle shanai tinklebell agogo steeldrum woodblock taiko "
    "melodictom synthdrum reversecymbal fretnoise breath sea birds phone helicopter applause gunshot";

// Points into the caller's notes, so it is good only while play() runs.
struct Event {
  size_t block;
  const Strike* note;
  bool on;
};

}  // namespace

int instrument(const std::string& name) {
  std::istringstream names(kNames);
  int number = 0;
  for (std::string one; names >> one; ++number)
    if (one == name) return number;
  throw Fault("no such instrument: " + name);
}

// The first file that exists wins, so the order is the order of preference.
std::string soundFont() {
  // The second is the small one that libfluidsynth needs anyway.
  for (const char* file : {"/usr/share/sounds/sf3/FluidR3Mono_GM.sf3", "/usr/share/sounds/sf2/default-GM.sf2",
                           "/usr/share/sounds/sf2/TimGM6mb.sf2", "/usr/share/sounds/sf3/default-GM.sf3"})
    if (std::filesystem::exists(file)) return file;
  return "";
}

struct Players::State {
  explicit State(int channels = 16) {
    // A static runs once for the whole process, before the first synthesizer is made, and turns
    // the library's warnings off.
    static const auto quiet = fluid_set_log_function(FLUID_WARN, nullptr, nullptr);
    static_cast<void>(quiet);
    fluid_settings_t* s = settings.get();
    fluid_settings_setnum(s, "synth.sample-rate", kRate);
    fluid_settings_setnum(s, "synth.gain", .5);
    fluid_settings_setint(s, "synth.midi-channels", channels);
    fluid_settings_setint(s, "synth.chorus.active", 0);
    // The library then does no locking of its own, so calls to one synthesizer must not overlap.
    fluid_settings_setint(s, "synth.threadsafe-api", 0);
    fluid_settings_setint(s, "synth.dynamic-sample-loading", 1);  // else each one unpacks the whole font
    synth.reset(new_fluid_synth(s));
    const std::string file = soundFont();
    if (file.empty()) throw Fault("no sound font: install fluidr3mono-gm-soundfont or timgm6mb-soundfont");
    // A synthesizer that could not be made counts as a failed font and ends in the same Fault.
    font = synth ? fluid_synth_sfload(synth.get(), file.c_str(), 1) : FLUID_FAILED;
    if (font == FLUID_FAILED) throw Fault("cannot read the sound font " + file);
  }

  // Declared before the synthesizer because members are destroyed in reverse: the library wants
  // its settings to outlive the synthesizer that uses them.
  std::unique_ptr<fluid_settings_t, decltype(&delete_fluid_settings)> settings{new_fluid_settings(),
                                                                               delete_fluid_settings};
  std::unique_ptr<fluid_synth_t, decltype(&delete_fluid_synth)> synth{nullptr, delete_fluid_synth};
  int font = 0;
};

// Holds every instrument that anybody plays, and the two that each synthesizer begins with: so the library unpacks them
// once. It crashes now and then when two threads load or drop instruments in the same moment, so both happen only under
// `loading`.
class Players::Store {
 public:
  Store() {
    for (const bool drums : {false, true}) hold(0, drums);
  }

  std::mutex loading;

  void hold(int number, bool drums) {
    constexpr int kDrumBank = 128;
    const int bank = drums ? kDrumBank : 0;
    // Each new instrument gets the next channel, the first one channel 0, and stays selected
    // there, which keeps its samples loaded. One that is already held costs nothing.
    if (held_.insert({bank, number}).second)
      fluid_synth_program_select(all_.synth.get(), static_cast<int>(held_.size()) - 1, all_.font, bank, number);
  }

 private:
  // Used only for holding instruments, not for playing; its 256 channels are the room for
  // different ones.
  State all_{256};
  std::set<std::pair<int, int>> held_;
};

// The library prepares itself for the first synthesizer, and another thread must not find it half prepared: so the
// store, which one thread makes while the others wait, comes before all others.
Players::Players() : store_(theStore()) {
  const std::lock_guard lock(store_.loading);
  state_ = std::make_unique<State>();
}

Players::~Players() {
  const std::lock_guard lock(store_.loading);
  // Done by hand because the member would otherwise be destroyed after the lock is released.
  state_.reset();
}

Players::Store& Players::theStore() {
  static Store store;
  return store;
}

void Players::takeSeats(const std::map<int, int>& instruments) {
  const std::lock_guard lock(store_.loading);
  fluid_synth_t* synth = state_->synth.get();
  // Clears what the last tune left behind. It must come before the programs and seats are set, as
  // it would undo them.
  fluid_synth_system_reset(synth);
  int seat = 0;
  for (const auto& [channel, number] : instruments) {
    constexpr int kPan = 10, kSeats[] = {38, 90, 64};  // left, right, middle
    // Held by the store before this synthesizer selects it, so the samples stay loaded when this
    // one lets go.
    store_.hold(number, channel == kDrums);
    fluid_synth_program_change(synth, channel, number);
    // A lone instrument sits in the middle. Several are spread in the order of their channels:
    // left, right, middle, then left again for the fourth.
    fluid_synth_cc(synth, channel, kPan, instruments.size() < 2 ? 64 : kSeats[seat++ % 3]);
  }
}

Stereo Players::play(const std::vector<Strike>& notes, const std::map<int, int>& instruments, double seconds) {
  takeSeats(instruments);
  fluid_synth_t* synth = state_->synth.get();
  std::vector<Event> events;
  const auto blockAt = [](double second) { return static_cast<size_t>(second * kRate) / kBlock; };
  for (const Strike& n : notes) {
    events.push_back({blockAt(n.start), &n, true});
    // An end lies at least one block after its start. In the same block it would be sorted before
    // the start, and the note would go on sounding.
    events.push_back({std::max(blockAt(n.end), blockAt(n.start) + 1), &n, false});
  }
  // Within a block, ends come before starts, since false sorts before true. A key that is struck
  // again at once is thus released first and not cut off by the old note's end.
  std::ranges::stable_sort(events, {}, [](const Event& e) { return std::pair(e.block, e.on); });

  // Rounded down and one added, so the sound is a little longer than asked: one second gives 690
  // blocks, or 44,160 samples.
  const size_t blocks = static_cast<size_t>(seconds * kRate) / kBlock + 1;
  Stereo out{std::vector<float>(blocks * kBlock), std::vector<float>(blocks * kBlock)};
  size_t at = 0;
  const auto until = [&](size_t block) {
    // Events past the end are cut to it and add no samples; several events in one block render
    // nothing between them.
    block = std::min(block, blocks);
    if (block <= at) return;
    fluid_synth_write_float(synth, static_cast<int>((block - at) * kBlock), out.left.data(),
                            static_cast<int>(at * kBlock), 1, out.right.data(), static_cast<int>(at * kBlock), 1);
    at = block;
  };
  for (const Event& e : events) {
    until(e.block);
    if (e.on)
      fluid_synth_noteon(synth, e.note->channel, e.note->key, e.note->velocity);
    else
      fluid_synth_noteoff(synth, e.note->channel, e.note->key);
  }
  // Fills the rest after the last event, where the notes ring out.
  until(blocks);
  return out;
}

}  // namespace art
