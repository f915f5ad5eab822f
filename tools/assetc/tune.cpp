// Tunes: a band plays the chords of a groove, a melody sings above it. docs/assets.md has the keys of the record.
#include <algorithm>
#include <cmath>
#include <set>

#include "assetc/groove.h"
#include "assetc/kinds.h"
#include "assetc/loudness.h"
#include "assetc/ogg.h"
#include "assetc/players.h"

namespace art {

namespace {

constexpr double kLoudness = -25;     // LUFS of every tune
constexpr double kTail = 2.5;         // seconds in which the last notes ring out
constexpr double kHighestPeak = .65;  // which leaves room for all that sounds along with it
constexpr float kQuality = 0;

// The parts of the band, each with its loudness beside the melody. They are played apart: so every mix comes out even.
enum Part { Drums, Bass, ChordPart, Lead };
constexpr double kMix[] = {-7, -7, -3, 0};

// In white keys above middle C.
const std::map<std::string, int> kMiddles = {
    {"flute", 8},       {"piccolo", 12},      {"recorder", 9},   {"panflute", 7},  {"ocarina", 8},
    {"whistle", 10},    {"glockenspiel", 13}, {"musicbox", 11},  {"celesta", 10},  {"xylophone", 10},
    {"vibraphone", 6},  {"trombone", -2},     {"horn", 0},       {"tuba", -7},     {"oboe", 6},
    {"englishhorn", 3}, {"bassoon", -3},      {"altosax", 3},    {"tenorsax", 0},  {"sopranosax", 6},
    {"violin", 7},      {"viola", 2},         {"cello", -2},     {"fiddle", 7},    {"accordion", 6},
    {"bandoneon", 4},   {"harmonica", 6},     {"shamisen", 4},   {"sitar", 3},     {"dulcimer", 6},
    {"kalimba", 6},     {"steeldrum", 6},     {"nylon", 4},      {"steel", 4},     {"jazzguitar", 3},
    {"cleanguitar", 4}, {"bagpipe", 4},       {"shakuhachi", 6}, {"pizzicato", 6}, {"harp", 6},
    {"choir", 4},       {"oohs", 4}};

double median(std::vector<int> all) {
  std::ranges::sort(all);
  return all.empty() ? 0 : (all[all.size() / 2] + all[(all.size() - 1) / 2]) / 2.;
}

// Another piece of music by the same band, for another moment of its machine.
struct Moment {
  double pace;
  std::map<std::string, std::string> modes, melodies;  // of the main tune -> its own
  int seed;                                            // added to the main tune's
  bool won = false;                                    // a big win is counted to it: louder, and in time
};
const std::map<std::string, std::string> kDarker = {{"C", "A"}, {"F", "A"}, {"G", "A"},
                                                    {"D", "E"}, {"A", "E"}, {"E", "A"}};
const std::map<std::string, std::string> kBrighter = {{"A", "C"}, {"D", "F"}, {"E", "G"},
                                                      {"C", "G"}, {"F", "C"}, {"G", "F"}};
const std::map<std::string, std::string> kLivelier = {
    {"calm", "even"}, {"even", "lively"}, {"lively", "latin"}, {"latin", "lively"}};
const std::map<std::string, std::string> kCalmer = {{"lively", "even"}, {"latin", "even"}, {"even", "calm"}};
const std::map<std::string, Moment> kMoments = {{"free", {1.15, {}, kLivelier, 100}},
                                                {"respin", {1.25, kDarker, kLivelier, 200}},
                                                {"bonus", {.9, kDarker, kCalmer, 300}},
                                                {"wheel", {1.05, kBrighter, {}, 400}},
                                                {"win", {1.1, kBrighter, kLivelier, 500, true}}};

double inTime(double bpm) {  // the nearest tempo whose beats fall on every fourth, sixth or eighth note of the counting
  const auto far = [bpm](int notes) { return std::abs(std::log(60 / (notes * kTinkle) / bpm)); };
  return 60 / (std::ranges::min({4, 6, 8}, {}, far) * kTinkle);
}

std::string changed(const std::map<std::string, std::string>& by, const std::string& own) {
  const auto it = by.find(own);
  return it == by.end() ? own : it->second;
}

void amplify(Stereo& sound, double gain) {
  for (std::vector<float>* side : {&sound.left, &sound.right})
    for (float& v : *side) v *= static_cast<float>(gain);
}

double gainTo(double loudness, const Stereo& sound) {
  return std::pow(10, std::clamp(loudness - lufs(sound), -40., 40.) / 20);
}

class Tune {
 public:
  explicit Tune(Recipe& r)
      : groove_(r.text("tune")),
        bpm_(r.number("bpm", 120)),
        lead_(r.text("lead")),
        seed_(r.whole("seed", 1)),
        song_{
            .mode = r.text("mode", "C"), .character = r.text("melody", "even"), .meter = 4, .middle = middleOf(lead_)} {
    const std::string moment = r.text("as");
    if (!moment.empty()) changeFor(moment);
    if (bpm_ < 40 || bpm_ > 240) throw Fault("\"bpm\" lies between 40 and 240");
    Dice dice(seed_);
    chords_ = harmony(song_.mode, 16, dice);
    band_ = playGroove(groove_, bpm_, chords_, seed_);
    constexpr double kShortest = 12;  // seconds, after which the ear has had enough of an opening
    bars_ = r.whole("bars", moment.empty() || 8 * barSeconds() < kShortest ? 16 : 8);
    if (bars_ != 8 && bars_ != 16) throw Fault("\"bars\" are 8 or 16");
    chords_.resize(bars_);
    std::erase_if(band_.notes, [&](const BandNote& n) { return n.at > bars_ * band_.beats - .1; });
    seat(r.texts("band"));
    // The groove counts a bar of 6/8 as four or two beats.
    song_.meter = groove_ == "Ballad68" || groove_ == "68March" ? 6 : band_.beats;
    if (song_.meter != 3 && song_.meter != 4 && song_.meter != 6)
      throw Fault(groove_ + " has a metre without melodies");
    late_ = song_.meter == band_.beats && near(2 / 3.) > near(.5) ? 2 / 3. : .5;
    melody_ = melody(chords_, song_, dice);
  }

  double barSeconds() const { return band_.beats * beat(); }

  Stereo play() {  // once round
    const double length = bars_ * barSeconds();
    Stereo all;
    for (const Part part : {Drums, Bass, ChordPart, Lead})
      if (const Stereo sound = partOf(part, notesOf(part), length + kTail); !sound.left.empty())
        add(all, sound, gains_[part] = gainTo(kMix[part] + kLoudness, sound));
    closeLoop(all, static_cast<size_t>(std::lround(length * kRate)));
    const double gain = gainTo(kLoudness, all);
    for (double& g : gains_) g *= gain;
    amplify(all, gain);
    return all;
  }

  // The band's first strike of the last bar, left to ring: after `play`.
  Stereo end() {
    constexpr double kLength = 1.4, kFade = .7, kStrike = .2;
    const double start = (bars_ - 1) * barSeconds();
    Stereo all;
    for (const Part part : {Drums, Bass, ChordPart, Lead}) {
      std::vector<Strike> strike;
      for (Strike n : notesOf(part)) {
        // The melody's goal may come later in the bar.
        if (n.start < start - .05 || (part != Lead && n.start > start + kStrike)) continue;
        if (part == Lead) strike.clear(), n.start = start;
        n.start = std::max(0., n.start - start), n.end = n.start + 1;
        strike.push_back(n);
      }
      if (!strike.empty()) add(all, partOf(part, strike, kLength), gains_[part]);
    }
    const auto fade = static_cast<size_t>(kFade * kRate);
    for (std::vector<float>* side : {&all.left, &all.right})
      for (size_t i = 0; i < fade; ++i) (*side)[side->size() - 1 - i] *= static_cast<float>(i) / fade;
    return all;
  }

 private:
  void changeFor(const std::string& name) {
    const auto it = kMoments.find(name);
    if (it == kMoments.end()) throw Fault("no such moment: " + name);
    bpm_ = std::min(240., std::round(bpm_ * it->second.pace));
    song_.mode = changed(it->second.modes, song_.mode);
    song_.character = changed(it->second.melodies, song_.character);
    seed_ += it->second.seed;
    if (it->second.won) bpm_ = inTime(bpm_);
  }

  Stereo partOf(Part part, const std::vector<Strike>& notes, double seconds) {
    std::map<int, int> instruments;
    for (const Strike& n : notes)
      instruments[n.channel] = part == Lead ? instrument(lead_) : band_.instruments[n.channel];
    return notes.empty() ? Stereo{} : players_.play(notes, instruments, seconds);
  }

  static void add(Stereo& all, const Stereo& sound, double gain) {
    const size_t n = sound.left.size();
    all.left.resize(n), all.right.resize(n);
    for (size_t i = 0; i < n; ++i) {
      all.left[i] += static_cast<float>(gain) * sound.left[i];
      all.right[i] += static_cast<float>(gain) * sound.right[i];
    }
  }

  // What still rings at the end rings on at the beginning.
  static void closeLoop(Stereo& sound, size_t n) {
    for (std::vector<float>* side : {&sound.left, &sound.right}) {
      for (size_t i = n; i < side->size(); ++i) (*side)[i - n] += (*side)[i];
      side->resize(n);
    }
  }

  double beat() const { return 60 / bpm_; }

  static int middleOf(const std::string& lead) {
    const auto it = kMiddles.find(lead);
    return it == kMiddles.end() ? 5 : it->second;
  }

  long near(double place) const {  // notes that begin so far behind a beat
    return std::ranges::count_if(band_.notes,
                                 [&](const BandNote& n) { return std::abs(n.at - std::floor(n.at) - place) < .06; });
  }

  // Who plays what: the record's instruments take the places of the groove's own that play chords.
  void seat(std::vector<std::string> asked) {
    std::erase_if(asked, [&](const std::string& name) {
      if (!name.starts_with("kit")) return false;
      band_.instruments[kDrums] = std::atoi(name.c_str() + 3);
      return true;
    });
    std::map<int, std::vector<int>> keys;
    for (const BandNote& n : band_.notes)
      if (n.channel != kDrums) keys[n.channel].push_back(n.key);
    auto next = asked.begin();
    for (const auto& [channel, all] : keys) {
      const double middle = median(all);
      if (middle < 50) {
        low_.insert(channel);
        continue;
      }
      if (next != asked.end()) band_.instruments[channel] = instrument(*next++);
      if (middle > 68)  // out of the melody's way
        for (BandNote& n : band_.notes) n.key -= n.channel == channel ? 12 : 0;
    }
  }

  double when(int half) const {  // in seconds; where the band swings, the half beats come late
    return (half / 2 + (half % 2 ? late_ : 0)) * beat() * band_.beats / song_.meter;
  }

  std::vector<Strike> notesOf(Part part) const {
    std::vector<Strike> notes;
    if (part == Lead) {
      for (const Sung& n : melody_)
        notes.push_back({when(n.at), when(n.at) + (when(n.at + n.length) - when(n.at)) * .92, 0, keyOf(n.whiteKey),
                         static_cast<int>(60 + 50 * n.loud)});
      return notes;
    }
    for (const BandNote& n : band_.notes)
      if ((n.channel == kDrums ? Drums : low_.count(n.channel) ? Bass : ChordPart) == part)
        notes.push_back({n.at * beat(), (n.at + n.length) * beat(), n.channel, n.key, n.velocity});
    return notes;
  }

  std::string groove_;
  double bpm_;
  std::string lead_;
  int seed_, bars_ = 16;
  Song song_;
  Chords chords_;
  Band band_;
  std::set<int> low_;  // channels of the bass
  double late_ = .5;   // where a half beat falls
  std::vector<Sung> melody_;
  Players players_;
  double gains_[4] = {};  // by part
};

// For tunes that play only while the reels turn: each piece begins with another phrase, and is long enough for a spin.
Stereo phrase(const Stereo& all, size_t number, size_t count, double phraseSeconds) {
  constexpr double kSpin = 5, kEarly = .012, kFade = .33;  // seconds; musicians may come in a little before the beat
  const size_t size = all.left.size(), n = static_cast<size_t>(phraseSeconds * kRate), early = kEarly * kRate;
  // Phrases begin alike, and a spin hears no more than the beginning: so of two pieces one begins in the middle.
  const size_t halves = (size + n / 2) / n * 2,
               half = count > 2 ? number / 2 * halves / 2 + number % 2 : number * halves / 2;
  const size_t start = half * n / 2 + size - early;
  const size_t length = static_cast<size_t>(std::ceil(kSpin / phraseSeconds)) * n + early, fade = kFade * kRate;
  Stereo out;
  for (const auto& [from, to] : {std::pair(&all.left, &out.left), std::pair(&all.right, &out.right)}) {
    to->resize(length);
    for (size_t i = 0; i < length; ++i) {
      const double edge = std::min({1., 2. * i / early, double(length - i) / fade});
      (*to)[i] = (*from)[(start + i) % size] * static_cast<float>(edge);
    }
  }
  return out;
}

std::string file(Stereo sound) {
  limit({&sound.left, &sound.right}, kHighestPeak);
  return ogg({&sound.left, &sound.right}, kRate, kQuality);
}

Files makeTune(Recipe& r, const std::string& name) {
  Tune tune(r);
  Stereo all = tune.play();
  constexpr double kWon = 2;
  const double volume = r.number("volume", r.text("as") == "win" ? kWon : 1);
  amplify(all, volume);
  if (!r.has("phrases")) return {{name + ".ogg", file(std::move(all))}};
  std::vector<std::string> names = r.texts("phrases");
  const std::string folder = name.substr(0, name.rfind('/') + 1);
  Files files;
  if (names.back() == "reel_end") {
    constexpr double kSofter = .7;
    Stereo end = tune.end();
    amplify(end, volume * kSofter);
    files[folder + names.back() + ".ogg"] = file(std::move(end));
    names.pop_back();
  }
  for (size_t i = 0; i < names.size(); ++i) {
    Stereo piece = phrase(all, i, names.size(), 4 * tune.barSeconds());
    amplify(piece, gainTo(kLoudness, piece) * volume);  // phrases without the second voice are softer
    files[folder + names[i] + ".ogg"] = file(std::move(piece));
  }
  return files;
}

}  // namespace

void addTunes(Kinds& k) {
  k["tune"] = {.files = makeTune};
}

}  // namespace art
