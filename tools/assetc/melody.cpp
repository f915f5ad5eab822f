/*
 * Picks a chord for each bar from tables of phrases and sets a tune above them. The Composer draws
 * its rhythms and arcs once, in its constructor; write() then takes the bars in order, where
 * move() and rest() lay down notes, walk() fills in the keys still missing, and voices() adds
 * lengths, loudness and a second voice. Keys are counted in white keys until keyOf() turns them
 * into semitones. Each draw moves the Dice on, so the order of draws is part of the result.
 */
#include "assetc/melody.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <sstream>

#include "assetc/recipe.h"
#include "assetc/records.h"

namespace art {

namespace {

const int kWhite[] = {0, 2, 4, 5, 7, 9, 11};

template <class T = std::string>
std::vector<T> split(const std::string& text) {
  std::istringstream words(text);
  return {std::istream_iterator<T>(words), {}};
}

template <class T>
const T& entry(const std::map<std::string, T>& table, const std::string& name, const char* what) {
  const auto it = table.find(name);
  if (it == table.end()) throw Fault(std::string("no such ") + what + ": " + name);
  return it->second;
}

struct Mode {
  std::vector<std::pair<const char*, const char*>> phrases;  // the first stays open, the second comes home
  std::vector<const char*> middles;
};
const std::map<std::string, Mode> kModes = {
    {"C",
     {{{"C Am F G", "C Am G C"}, {"C F C G", "C F G C"}, {"C G Am G", "C G F C"}, {"C Dm F G", "C Em F C"}},
      {"F C F G", "Am F C G", "Am Em F G", "Dm F C G"}}},
    {"A",
     {{{"Am F C G", "Am F G Am"},
       {"Am G F G", "Am C G Am"},
       {"Am Dm Am Em", "Am Dm Em Am"},
       {"Am C G Em", "Am C Em Am"}},
      {"F C G Em", "C G Dm Em", "F G C Em", "Dm Am F G"}}},
    {"D",
     {{{"Dm G Dm C", "Dm G C Dm"}, {"Dm C Dm Am", "Dm C Am Dm"}, {"Dm F G Am", "Dm F C Dm"}},
      {"F C G Am", "Am G F C", "F G Dm C"}}},
    {"E",
     {{{"Em F Em Dm", "Em F Dm Em"}, {"Em F G F", "Em G F Em"}, {"Em Dm F G", "Em Am F Em"}},
      {"Am G F G", "Am G C F", "C Dm Am F"}}},
    {"G",
     {{{"G F C F", "G F C G"}, {"G C F C", "G C F G"}, {"G Dm C F", "G Dm F G"}}, {"C G F C", "F C Dm F", "Dm C F C"}}},
    {"F",
     {{{"F G F C", "F G C F"}, {"F G Am G", "F G Em F"}, {"F C G Am", "F C G F"}},
      {"Am G F G", "Dm G C G", "Am Em G C"}}}};

// Where the notes of a bar begin, in half beats.
using Rhythms = std::vector<const char*>;
const std::map<int, std::map<std::string, Rhythms>> kRhythms = {
    {4,
     {{"calm", {"0 3 4", "0 2 4", "0 4 6", "0 4 5 6"}},
      {"even", {"0 2 4 6", "0 2 4 5 6", "0 2 3 4 6", "0 3 4 6"}},
      {"lively", {"0 1 2 4 5 6", "0 2 3 4 6 7", "0 2 3 4 5 6", "0 1 2 3 4 6"}},
      {"latin", {"0 3 6", "0 2 3 5 6", "0 1 3 4 6", "0 3 4 6 7", "0 3 5 6"}}}},
    {3,
     {{"calm", {"0 4", "0 3 4"}},
      {"even", {"0 2 4", "0 2 3 4"}},
      {"lively", {"0 2 3 4 5", "0 1 2 4"}},
      {"latin", {"0 3", "0 3 5", "0 2 3 5"}}}},
    {6,
     {{"calm", {"0 4 6", "0 6 10"}},
      {"even", {"0 4 6 10", "0 2 4 6 10"}},
      {"lively", {"0 2 4 6 8 10", "0 4 6 8 10"}},
      {"latin", {"0 3 6 9", "0 4 6 9 10"}}}}};

// How high the six pillars of a phrase stand above the middle.
const std::vector<const char*> kArcs = {"0 2 4 2 5 3", "4 2 0 2 3 1",  "0 4 3 1 2 4", "2 0 4 5 3 1", "0 2 1 3 5 4",
                                        "5 4 2 0 3 2", "0 -2 2 4 3 1", "2 4 5 2 4 1", "4 5 2 3 0 2"};

int scaleStep(int whiteKey) {
  return (whiteKey % 7 + 7) % 7;
}

class Composer {
 public:
  Composer(const Chords& chords, const Song& song, Dice& dice) : chords_(chords), song_(song), bar_(song.meter * 2) {
    const auto& rhythms = kRhythms.at(song.meter);
    const Rhythms& own = entry(rhythms, song.character, "melody");
    first_ = split<int>(dice.any(own));
    second_ = split<int>(dice.any(own));
    other_ = split<int>(dice.any(rhythms.at(song.character == "calm" ? "even" : "calm")));
    theme_ = split<int>(dice.any(kArcs));
    contrast_ = split<int>(dice.any(kArcs));
    turn_ = dice.below(2) ? 1 : -1;
  }

  std::vector<Sung> write() {
    for (int bar = 0; bar < static_cast<int>(chords_.size()); ++bar) bar % 4 == 3 ? rest(bar) : move(bar);
    walk();
    return voices();
  }

 private:
  struct Note {
    int at;
    std::optional<int> key;  // none: on the way from pillar to pillar
    bool pillar;
  };

  // The tone of the bar's chord that is nearest to a key; of two as near the lower.
  int nearest(int key, int bar, std::optional<int> but = {}, bool home = false) const {
    // Searches outwards from the key, the lower side first. It ends because a chord has three
    // tones in every octave and `but` bars only one key: near D (1) over C it gives C (0), or E
    // (2) if C is barred.
    for (int far = 0;; ++far)
      for (const int k : {key - far, key + far})
        if (k != but && (home ? scaleStep(k) == homeStep() : hasTone(chords_[bar], keyOf(k)))) return k;
  }
  int homeStep() const { return (song_.mode[0] - 'C' + 7) % 7; }

  void move(int bar) {
    const int phrase = bar / 4, place = bar % 4;
    const bool middle = phrase == 2;
    const std::vector<int>& rhythm = middle ? (place == 1 ? first_ : other_) : (place == 1 ? second_ : first_);
    // The second pillar stands in the middle of the bar or, where a syncopation takes its place, just before it.
    const int half = song_.meter == 6 ? 6 : 4;
    const auto exact = std::ranges::find(rhythm, half);
    // Every rhythm in kRhythms has a note at half - 1 or later, which the dereference needs. "0 3
    // 6" has no 4, so its second pillar is 3.
    const int pillar =
        exact != rhythm.end() ? half : *std::ranges::find_if(rhythm, [&](int at) { return at >= half - 1; });
    for (const int at : rhythm) {
      const bool strong = at == 0 || at == pillar;
      // The six heights of an arc go to bars 0 to 2 of the phrase, two a bar: place * 2 for the
      // first beat, one more for the second pillar. The middle part lies a white key higher, and
      // barring last_ keeps a pillar from repeating the one before.
      if (strong)
        last_ = nearest(song_.middle + middle + (middle ? contrast_ : theme_)[place * 2 + (at > 0)], bar, last_);
      notes_.push_back({bar * bar_ + at, strong ? last_ : std::nullopt, strong});
    }
  }

  void rest(int bar) {  // the phrase comes to rest: at home, or open on a tone of the chord
    const bool closed = bar / 4 % 2 == 1;
    // An open phrase aims one white key higher. No key is barred here, so the goal may repeat the
    // last pillar.
    const int goal = nearest(song_.middle + !closed, bar, {}, closed && hasTone(chords_[bar], keyOf(homeStep())));
    const int start = bar * bar_, meter = song_.meter;
    if (song_.character == "calm" || meter == 3) {
      notes_.push_back({start, goal, true});
    } else {
      // Comes down to the goal: over C with goal 0 the keys are 2, 1, 0, at half beats 0, 2 and 4
      // in a meter of 4, or 0, 4 and 6 in 6/8.
      notes_.push_back({start, nearest(goal + 2, bar, goal), true});
      notes_.push_back({start + meter / 2 + meter / 6, goal + 1, false});
      notes_.push_back({start + meter, goal, true});
    }
    last_ = goal;
  }

  // Between two pillars the melody walks evenly; where there is no way to go it turns to the neighbour and back.
  void walk() {
    for (size_t from = 0, to; from < notes_.size(); from = to) {
      to = from + 1;
      while (to < notes_.size() && !notes_[to].pillar) ++to;
      // The tune has to end on a rest() bar, so the number of bars must be a multiple of four: a
      // note of move() after the last pillar would keep no key, and voices() needs one for each
      // note.
      if (to == notes_.size()) return;
      const int a = *notes_[from].key, b = *notes_[to].key;
      for (size_t k = from + 1; k < to; ++k) {
        // rest() has already given its passing note a key, which stays.
        if (notes_[k].key) continue;
        int key = a + static_cast<int>(std::nearbyint(double((b - a) * int(k - from)) / int(to - from)));
        // From 4 to 5 with one note between, .5 rounds to the even 0 and gives 4 again; with turn_
        // 1 the neighbour 5 would be the next pillar, so the note goes to 3.
        if (key == notes_[k - 1].key) key += key + turn_ != b ? turn_ : -turn_;
        notes_[k].key = key;
      }
    }
  }

  std::vector<Sung> voices() const {
    std::vector<Sung> out;
    for (size_t i = 0; i < notes_.size(); ++i) {
      const auto& [at, key, pillar] = notes_[i];
      const int bar = at / bar_;
      int end = i + 1 < notes_.size() ? notes_[i + 1].at : static_cast<int>(chords_.size()) * bar_;
      if (bar % 4 == 3) end = std::min(end, (bar + 1) * bar_ - 1);  // a breath
      const double loud = at % bar_ == 0 ? 1 : pillar ? .88 : .75;
      // The last phrase of 16 bars gets a second voice two white keys lower; on pillars it moves
      // to a tone of the chord.
      if (bar >= 12) out.push_back({at, end - at, pillar ? nearest(*key - 2, bar) : *key - 2, loud * .6});
      out.push_back({at, end - at, *key, loud});  // the very last note is the melody's own
    }
    return out;
  }

  const Chords& chords_;
  const Song& song_;
  const int bar_;  // in half beats
  std::vector<int> first_, second_, other_, theme_, contrast_;
  int turn_;
  std::vector<Note> notes_;
  std::optional<int> last_;
};

}  // namespace

int keyOf(int whiteKey) {
  const int step = scaleStep(whiteKey);
  // Taking the step off first makes the division exact below middle C too: key -1 has step 6, so
  // 60 - 12 + 11 = 59.
  return 60 + (whiteKey - step) / 7 * 12 + kWhite[step];
}

bool hasTone(const std::string& chord, int key) {
  // Reads only the letter, as thirds on white keys settle major or minor by themselves: "Am" has
  // root 5 and the tones 9, 0 and 4.
  const int root = (chord[0] - 'C' + 7) % 7;
  return std::ranges::any_of(std::array{0, 2, 4}, [&](int third) { return kWhite[(root + third) % 7] == key % 12; });
}

Chords harmony(const std::string& mode, int bars, Dice& dice) {
  const Mode& m = entry(kModes, mode, "mode");
  const auto& [open, closed] = dice.any(m.phrases);
  // The middle is drawn even for 8 bars, so both lengths leave the Dice at the same point. Any
  // count but 8 gives 16 chords.
  const std::string middle = dice.any(m.middles), phrases = join(open, ' ', closed);
  return split(bars == 8 ? phrases : join(phrases, ' ', middle, ' ', closed));
}

std::vector<Sung> melody(const Chords& chords, const Song& song, Dice& dice) {
  return Composer(chords, song, dice).write();
}

}  // namespace art
